import { describe, expect, it } from 'vitest';
import { encryptAnnouncement } from '../../../simulated-home/devices/cipher';
import { readAnnouncedState } from './readAnnouncedState';

const key = '2b7e151628aed2a6abf7158809cf4f3c';
const otherKey = 'ff'.repeat(16);

describe('the state in a lamp’s announcement', () => {
  // power; mode; red; green; blue; temperature; brightness
  it.each([
    [
      'contains the colour if the lamp shows one',
      {
        announced: '1;rgb;255;90;20;2700;7',
        state: {
          status: 'on',
          mode: 'rgb',
          color: { red: 255, green: 90, blue: 20 },
          brightness: { percentage: 7 },
        },
      },
    ],
    [
      'contains the temperature if the lamp shows white',
      {
        announced: '0;cct;1;2;3;2700;50',
        state: { status: 'off', mode: 'cct', temperature: 2700, brightness: { percentage: 50 } },
      },
    ],
    [
      'contains neither if the lamp plays a scene',
      {
        announced: '0;cmd;1;2;3;2700;100',
        state: { status: 'off', mode: 'cmd', brightness: { percentage: 100 } },
      },
    ],
    [
      'may end with padding, and the lamp is off unless its power is 1',
      {
        announced: 'true;cmd;1;2;3;2700;100\0\0',
        state: { status: 'off', mode: 'cmd', brightness: { percentage: 100 } },
      },
    ],
  ])('%s', async (_, { announced, state }) => {
    const encrypted = encryptAnnouncement(key, announced);

    expect(await readAnnouncedState(encrypted, key)).toEqual({ type: 'status', ...state });
  });

  it.each(['NA', undefined])('is undefined if the lamp announces none (%s)', async (announced) => {
    expect(await readAnnouncedState(announced, key)).toBeUndefined();
  });

  it('can’t be read if it is incomplete', async () => {
    await expect(readAnnouncedState(encryptAnnouncement(key, '1;rgb'), key)).rejects.toThrow();
  });

  it('can’t be read with another key', async () => {
    const encrypted = encryptAnnouncement(key, '1;cct;1;2;3;2700;50');

    await expect(readAnnouncedState(encrypted, otherKey)).rejects.toThrow();
  });
});
