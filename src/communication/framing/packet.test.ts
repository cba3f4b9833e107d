import { describe, expect, it } from 'vitest';
import { envelope, extract, PacketType, pad } from './packet';

/** Reads hexadecimal digits. The spaces separate the length, the protocol, the type and the payload of a packet. */
const bytes = (hex: string) => Uint8Array.from(Buffer.from(hex.replaceAll(' ', ''), 'hex'));

describe('a packet', () => {
  it('begins with the length, the protocol and the type of its payload', () => {
    expect(envelope('ab')).toEqual(bytes('0002 00 00 6162'));
    expect(envelope(bytes('0102030405060708'), PacketType.IV)).toEqual(bytes('0008 00 01 0102030405060708'));
  });

  it('can have another protocol, and counts bytes, not letters', () => {
    const protocol = 7;
    expect(envelope('é', PacketType.ENCRYPTED, protocol)).toEqual(bytes('0002 07 02 c3a9'));
  });

  it('contains at most 65,535 bytes', () => {
    expect(envelope(new Uint8Array(65_535)).subarray(0, 4)).toEqual(bytes('ffff 00 00'));
    expect(() => envelope(new Uint8Array(65_536))).toThrow(RangeError);
  });
});

describe('received data', () => {
  it('may contain two packets', () => {
    expect(extract(bytes('0001 00 01 aa  0001 00 02 bb'))).toMatchObject({
      isComplete: true,
      type: PacketType.IV,
      data: bytes('aa'),
      remainingData: bytes('0001 00 02 bb'),
    });
  });

  it('may contain an empty packet before the next one', () => {
    expect(extract(bytes('0000 00 02  00'))).toMatchObject({
      isComplete: true,
      data: bytes(''),
      remainingData: bytes('00'),
    });
  });

  it('may contain a packet with an unknown protocol', () => {
    const packet = extract(bytes('0001 09 02 ff'));
    expect(packet).toMatchObject({ isComplete: true, protocol: 9, type: 2, data: bytes('ff') });
    expect(packet).not.toHaveProperty('remainingData');
  });

  it.each([
    ['the header is incomplete', '000a 00'],
    ['the payload is incomplete', '000a 00 02 010203040506'],
    ['nothing follows an empty packet', '0000 00 02'],
  ])('forms no packet yet if %s', (_, hex) => {
    const packet = extract(bytes(hex));
    expect(packet.isComplete).toBe(false);
    expect(packet).not.toHaveProperty('remainingData');
  });

  it('contains the payload as far as it has arrived', () => {
    expect(extract(bytes('000a 00 02 010203040506')).data).toEqual(bytes('010203040506'));
  });
});

it.each([
  ['nothing', { text: '', padded: '' }],
  ['a text of one block', { text: '0123456789abcdef', padded: '0123456789abcdef' }],
  ['a longer text', { text: '0123456789abcdefg', padded: `0123456789abcdefg${' '.repeat(15)}` }],
  ['letters of two bytes', { text: 'éé', padded: `éé${' '.repeat(12)}` }],
])('pads %s with spaces to whole blocks of 16 bytes', (_, { text, padded }) => {
  expect(Buffer.from(pad(text)).toString()).toBe(padded);
});
