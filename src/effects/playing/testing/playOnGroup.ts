import { fetchState, sendCommand } from '#/control/deviceOperations';
import type { TestDevice, TestHome } from '#/control/testing/openTestHome';
import type { Effect } from '#/devices/effects/effect';
import { waitForAnswerOrTimeout } from '../../testing/playingHome';
import { type GroupPlayOperations, playEffectOnGroup } from '../playEffectOnGroup';

/**
 * Plays an effect on several devices, and waits until each has accepted it or the app has given up. Only the request to
 * the cloud, `sendGroupCommand`, is replaced. By default, it succeeds.
 */
export async function playOnGroup(
  home: TestHome,
  devices: TestDevice[],
  effect: Effect,
  sendGroupCommand: GroupPlayOperations['sendGroupCommand'] = async () => ({}),
) {
  const refs = devices.map(({ device }) => device);
  const operations = { sendCommand, fetchState, sendGroupCommand };
  return { acceptedBy: await waitForAnswerOrTimeout(home, playEffectOnGroup(refs, effect, operations)) };
}
