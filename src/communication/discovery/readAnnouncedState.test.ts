import { describe, expect, it } from 'vitest';
import { encryptAnnouncement } from '../../../simulated-home/devices/cipher';
import { readAnnouncedState } from './readAnnouncedState';

const key = '2b7e151628aed2a6abf7158809cf4f3c';
const otherKey = 'ff'.repeat(16);

/**
 * Writes a state as lamps announce it: "power;mode;red;green;blue;temperature;brightness". They always announce all
 * values, whatever the mode is: "rgb" for a colour, "cct" for white, or "cmd" for a scene.
 */
const announce = (power: string, mode: string) => `${power};${mode};255;90;20;2700;50`;

describe('the state in a lamp’s announcement', () => {
  const brightness = { percentage: 50 };
  const encryptAndRead = (announced: string) => readAnnouncedState(encryptAnnouncement(key, announced), key);

  it('contains the colour if the lamp shows one', async () => {
    expect(await encryptAndRead(announce('1', 'rgb'))).toEqual({
      type: 'status',
      status: 'on',
      mode: 'rgb',
      color: { red: 255, green: 90, blue: 20 },
      brightness,
    });
  });

  it('contains the temperature if the lamp shows white', async () => {
    expect(await encryptAndRead(announce('1', 'cct'))).toEqual({
      type: 'status',
      status: 'on',
      mode: 'cct',
      temperature: 2700,
      brightness,
    });
  });

  it('contains no colour or temperature if the lamp plays a scene', async () => {
    expect(await encryptAndRead(announce('1', 'cmd'))).toEqual({
      type: 'status',
      status: 'on',
      mode: 'cmd',
      brightness,
    });
  });

  it.each(['0', 'true'])(
    'says that the lamp is off if its power is "%s", because only "1" means on',
    async (power) => {
      expect(await encryptAndRead(announce(power, 'cmd'))).toMatchObject({ status: 'off' });
    },
  );

  it('may end with zeros as padding', async () => {
    expect(await encryptAndRead(`${announce('1', 'cmd')}\0\0`)).toMatchObject({ brightness });
  });

  it.each([
    ['"NA" (not available)', 'NA'],
    ['nothing', undefined],
  ])('is undefined if the lamp announces %s', async (_, announced) => {
    expect(await readAnnouncedState(announced, key)).toBeUndefined();
  });

  it('can’t be read if it is incomplete', async () => {
    await expect(encryptAndRead('1;rgb')).rejects.toThrow('incomplete');
  });

  it('can’t be read with another key', async () => {
    const encrypted = encryptAnnouncement(key, announce('1', 'cct'));

    await expect(readAnnouncedState(encrypted, otherKey)).rejects.toThrow();
  });
});
