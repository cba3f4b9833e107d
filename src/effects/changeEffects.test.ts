import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { cloudService } from '#/communication/cloud/api/cloudService';
import { isAwakeSince } from '#/communication/cloud/sync/hasSlept';
import { openTestHome, type TestHome } from '#/control/testing/openTestHome';
import type { Effect } from '#/devices/effects/effect';
import { effectActions } from '#/devices/effects/effectsSlice';
import { changeEffects } from './changeEffects';

vi.mock('#/communication/cloud/sync/hasSlept', { spy: true });

let home: TestHome;
beforeEach(() => {
  home = openTestHome();
});
afterEach(() => home.close());

const fire: Effect = { id: 201, label: 'Fire', colors: ['#f00'], commands: '' };

test.each([
  ['sends at once what others have changed while its own change was on its way', true, ['Ember, #00f']],
  ['that has slept meanwhile leaves that to them', false, []],
])('a phone %s', async (_, isAwake, expected) => {
  vi.mocked(isAwakeSince).mockReturnValue(isAwake);
  const sent: string[] = [];
  vi.spyOn(cloudService, 'addUpdateEffects').mockImplementation(async (_token, effects) => {
    sent.push(...effects.map(({ label, colors }) => `${label}, ${colors}`));
  });
  const api = {
    getEffects: async () => [fire],
    deleteEffects: vi.fn(),
    addUpdateEffects: async () => {
      home.store.dispatch(effectActions.setEffects([{ ...fire, colors: ['#00f'] }]));
      return '';
    },
  };
  expect(await changeEffects(api, () => ({ ...fire, label: 'Ember' }))).toBe(true);
  await home.pass(100);
  expect(sent).toEqual(expected);
});
