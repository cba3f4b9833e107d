import { vi } from 'vitest';
import { createRandom } from '#/communication/managers/testing/createRandom';
import type { PretendDevice } from '#/communication/managers/testing/PretendDevice';
import type { PretendHome } from '#/communication/managers/testing/PretendHome';
import { freezePage } from './freezePage';

interface FreezingPhone {
  home: PretendHome;
  lamp: PretendDevice;
  /** Sets the lamp's brightness on this phone. */
  setBrightness(value: number): void;
  /** Each seed leads to other events. */
  seed: number;
}

/**
 * Sets a lamp to 1, 2, 3 … 8 percent. After each change, the phone freezes for a while. The network may be dead, and
 * another phone may set the lamp to a value above 50 percent.
 *
 * Returns when this phone's user set each value, and a text with all events, for failed tests.
 */
export async function dimWithRandomFreezes({ home, lamp, setBrightness, seed }: FreezingPhone) {
  const random = createRandom(seed);
  const pick = (times: number[]) => times[Math.floor(random() * times.length)]!;
  const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);
  const events: string[] = [];
  const note = (event: string) => events.push(`${new Date().toISOString()} ${event}`);
  const setAt: Record<number, number> = {};
  home.cloud.isEchoing = seed % 2 === 0; // some clouds send a phone its own changes back

  for (const brightness of [1, 2, 3, 4, 5, 6, 7, 8]) {
    home.isNetworkDead = random() < 0.6;
    note(`The phone sets ${brightness} over a ${home.isNetworkDead ? 'dead' : 'working'} network.`);
    setAt[brightness] = Date.now();
    setBrightness(brightness);
    await pass(pick([0, 5, 400, 1500, 3500, 12_000]));

    const newState = { brightness: 50 + brightness };
    const isChangedByOther = random() < 0.7;
    if (isChangedByOther) Object.assign(lamp.state, newState);
    if (random() < 0.5) home.isNetworkDead = false;
    const duration = pick([100, 5000, 15_000, 25_000, 600_000, 30_000_000]);
    note(`It freezes for ${duration} ms.${isChangedByOther ? ` Another sets ${newState.brightness}.` : ''}`);
    await freezePage(duration);
    note(`It continues with a ${home.isNetworkDead ? 'dead' : 'working'} network.`);

    // The cloud now reports the other phone's change.
    if (!home.isNetworkDead && isChangedByOther)
      home.cloud.sendEvent('syncDeviceState', { deviceState: [{ deviceId: lamp.id, state: newState }] });
    await pass(pick([0, 300, 5000]));
  }
  return { setAt, history: events.join('\n') };
}
