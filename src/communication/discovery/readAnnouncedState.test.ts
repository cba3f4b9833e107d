/*
 * Encrypts announcements as a simulated lamp does, and checks the status message that the app
 * reads from them. A state that is missing or "NA" gives undefined, whereas one that is incomplete
 * or encrypted with another key is rejected.
 */
import { describe, expect, it } from 'vitest';
import { encryptAnnouncement } from '../../../simulated-home/devices/cipher';
import { readAnnouncedState } from './readAnnouncedState';

const key = '2b7e151628aed2a6abf7158809cf4f3c';
/**
 * As long as a valid key, so that it fails because of the decrypted data and not because of its
 * format.
 */
const otherKey = 'ff'.repeat(16);

// Lamps announce "power;mode;red;green;blue;temperature;brightness". They always announce all values, whatever the mode
// is: "rgb" for a colour, "cct" for white, or "cmd" for a scene.
const VALUES = '255;90;20;2700;50';

describe('the state in a lamp’s announcement', () => {
  const encryptAndRead = (announced: string) => readAnnouncedState(encryptAnnouncement(key, announced), key);

  // The padding has to be removed before the text is split. Otherwise the last value would be
  // "50\0\0", which becomes NaN as a number.
  it.each([
    [
      'the colour if the lamp shows one',
      {
        announced: `1;rgb;${VALUES}`,
        state: { status: 'on', mode: 'rgb', color: { red: 255, green: 90, blue: 20 } },
      },
    ],
    [
      'the temperature if the lamp shows white',
      { announced: `1;cct;${VALUES}`, state: { status: 'on', mode: 'cct', temperature: 2700 } },
    ],
    [
      'neither of them if the lamp plays a scene',
      { announced: `1;cmd;${VALUES}`, state: { status: 'on', mode: 'cmd' } },
    ],
    ['"off" if the power is "0"', { announced: `0;cmd;${VALUES}`, state: { status: 'off', mode: 'cmd' } }],
    [
      '"off" if the power is "true", because only "1" means on',
      { announced: `true;cmd;${VALUES}`, state: { status: 'off', mode: 'cmd' } },
    ],
    [
      'the same values if zeros follow them as padding',
      { announced: `1;cmd;${VALUES}\0\0`, state: { status: 'on', mode: 'cmd' } },
    ],
  ])('contains %s', async (_, { announced, state }) => {
    // The 50 is the last of the VALUES. It is expected in every row, even if the lamp is off.
    const brightness = { percentage: 50 };
    expect(await encryptAndRead(announced)).toEqual({ type: 'status', brightness, ...state });
  });

  it.each([
    ['"NA" (not available)', 'NA'],
    ['nothing', undefined],
  ])('is undefined if the lamp announces %s', async (_, announced) => {
    // Passed without encryption, because the function returns before it decrypts anything.
    expect(await readAnnouncedState(announced, key)).toBeUndefined();
  });

  it('can’t be read if it is incomplete', async () => {
    // This text has only two of the seven values, so the brightness is missing.
    await expect(encryptAndRead('1;rgb')).rejects.toThrow('incomplete');
  });

  it('can’t be read with another key', async () => {
    const encrypted = encryptAnnouncement(key, `1;cct;${VALUES}`);

    // Decryption itself rejects here, because data decrypted with a wrong key is hardly ever valid
    // UTF-8.
    await expect(readAnnouncedState(encrypted, otherKey)).rejects.toThrow();
  });
});
