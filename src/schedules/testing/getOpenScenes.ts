import { expect } from 'vitest';
import { ModalRoute } from '#/core/navigation/routes';
import { openScreen, openScreenParams } from '#/effects/testing/showScreens';

/** Returns what the scenes in the open list consist of. The list itself belongs to another folder, which tests it. */
export function getOpenScenes() {
  expect(openScreen()).toBe(ModalRoute.SELECT_SCENE);
  const { isAllDevicesRgb, someDevicesLedShield } = openScreenParams() as Record<string, unknown>;
  expect([isAllDevicesRgb, someDevicesLedShield]).toEqual([expect.any(Boolean), expect.any(Boolean)]);
  if (isAllDevicesRgb) return 'colours and whites';
  return someDevicesLedShield ? 'only colours' : 'only whites';
}
