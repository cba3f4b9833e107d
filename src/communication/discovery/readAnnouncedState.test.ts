import { expect, it } from 'vitest';
import { encryptAnnouncement } from '../../../simulated-home/devices/cipher';
import { readAnnouncedState } from './readAnnouncedState';

const aesKey = '2b7e151628aed2a6abf7158809cf4f3c';
const read = (text: string) => readAnnouncedState(encryptAnnouncement(aesKey, text), aesKey);

it.each([
  [
    '1;rgb;255;90;20;2700;7',
    { status: 'on', mode: 'rgb', color: { red: 255, green: 90, blue: 20 }, brightness: { percentage: 7 } },
  ],
  ['0;cct;1;2;3;2700;50', { status: 'off', mode: 'cct', temperature: 2700, brightness: { percentage: 50 } }],
  ['true;cmd;1;2;3;2700;100\0\0', { status: 'off', mode: 'cmd', brightness: { percentage: 100 } }],
])('reads %j as a status message', async (text, expected) => {
  expect(await read(text)).toEqual({ type: 'status', ...expected });
});

it('returns nothing if there is no state, and rejects if it is unreadable', async () => {
  expect(await readAnnouncedState('NA', aesKey)).toBeUndefined();
  expect(await readAnnouncedState(undefined, aesKey)).toBeUndefined();
  await expect(read('1;rgb')).rejects.toThrow();
  await expect(
    readAnnouncedState(encryptAnnouncement(aesKey, '1;cct;1;2;3;4;5'), 'ff'.repeat(16)),
  ).rejects.toThrow();
});
