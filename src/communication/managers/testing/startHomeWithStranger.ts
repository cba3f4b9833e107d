import { expect, vi } from 'vitest';
import { PretendHome } from './PretendHome';

/** Starts a home with a connected lamp, and with a stranger that the app could take for the lamp. */
export async function startHomeWithStranger() {
  const home = new PretendHome();
  const lamp = home.addNewerDevice('lamp');
  // Accepts the lamp's token, as if it were the lamp.
  const stranger = home.addNewerDevice('stranger', { accessToken: lamp.record.accessToken });
  stranger.isAnnounced = false; // it only announces itself when a test says so
  await home.startAndConnect();
  expect(home.linkedAddressOf(lamp)).toBe(lamp.address);

  return {
    home,
    lamp,
    stranger,
    /** Also gives the app more than enough time to connect to the stranger. */
    async announceStrangerAsLamp(): Promise<void> {
      home.announceAs(stranger, lamp);
      await vi.advanceTimersByTimeAsync(3_000);
    },
  };
}
