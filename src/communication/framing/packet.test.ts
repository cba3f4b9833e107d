import { expect, test } from 'vitest';
import { envelope, extract, PacketType, pad } from './packet';

const bytes = (hex: string) => Uint8Array.from(Buffer.from(hex.replaceAll(' ', ''), 'hex'));

test('puts the length, the protocol and the type before the payload', () => {
  expect(envelope('ab')).toEqual(bytes('0002 00 00 6162'));
  expect(envelope(bytes('0102030405060708'), PacketType.IV)).toEqual(bytes('0008 00 01 0102030405060708'));
  expect(envelope('é', PacketType.ENCRYPTED, 7)).toEqual(bytes('0002 07 02 c3a9'));
  expect(envelope(new Uint8Array(65535)).subarray(0, 4)).toEqual(bytes('ffff 0000'));
  expect(() => envelope(new Uint8Array(65536))).toThrow(RangeError);
});

test.each([
  ['an incomplete header', '000a00', { isComplete: false }],
  ['an incomplete payload', '000a0002 010203040506', { isComplete: false, data: bytes('010203040506') }],
  ['an empty packet alone', '00000002', { isComplete: false }],
  [
    'an empty packet before another one',
    '00000002 00',
    { isComplete: true, data: bytes(''), remainingData: bytes('00') },
  ],
  ['an unknown protocol', '00010902 ff', { isComplete: true, protocol: 9, type: 2, data: bytes('ff') }],
  [
    'two packets',
    '00010001 aa 00010002 bb',
    { isComplete: true, type: 1, data: bytes('aa'), remainingData: bytes('00010002 bb') },
  ],
])('reads %s', (_, hex, expected) => {
  const packet = extract(bytes(hex));
  expect(packet).toMatchObject(expected);
  expect('remainingData' in packet).toBe('remainingData' in expected);
});

test.each([
  ['', ''],
  ['0123456789abcdef', '0123456789abcdef'],
  ['0123456789abcdefg', `0123456789abcdefg${' '.repeat(15)}`],
  ['éé', `éé${' '.repeat(12)}`],
])('pads "%s" to whole blocks of bytes', (text, padded) => {
  expect(Buffer.from(pad(text)).toString()).toBe(padded);
});
