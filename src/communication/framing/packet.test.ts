/*
 * Compares framed packets byte by byte with written-out hexadecimal. Packets are built by
 * `envelope`, and received bytes go through `extract`, including streams that end too early; the
 * padding to whole cipher blocks is checked last. The functions keep no state between calls, so
 * the order of the tests doesn't matter.
 */
import { describe, expect, it } from 'vitest';
import { envelope, extract, PacketType, pad } from './packet';

/** Reads hexadecimal digits. The spaces separate the parts of a packet: length, protocol, type, payload. */
const bytes = (hex: string) => Uint8Array.from(Buffer.from(hex.replaceAll(' ', ''), 'hex'));

// The types are 00 for plain text, 01 for initialisation vectors and 02 for encrypted data.

describe('a packet', () => {
  it('begins with the length, the protocol and the type of its payload', () => {
    expect(envelope('ab')).toEqual(bytes('0002 00 00 6162'));
    expect(envelope(bytes('0102030405060708'), PacketType.IV)).toEqual(bytes('0008 00 01 0102030405060708'));
  });

  it('can have another protocol', () => {
    const protocol = 7;
    expect(envelope('ab', PacketType.ENCRYPTED, protocol)).toEqual(bytes('0002 07 02 6162'));
  });

  it('has its length in bytes, not in letters', () => {
    // One letter, but two bytes in UTF-8 (c3 a9), so the length field must be 2.
    expect(envelope('é')).toEqual(bytes('0002 00 00 c3a9'));
  });

  it('contains at most 65,535 bytes', () => {
    // 65,535 is 0xffff, the largest value that fits into the two length bytes. With one byte more,
    // the length would lose its highest bit and read as 0.
    expect(envelope(new Uint8Array(65_535)).subarray(0, 4)).toEqual(bytes('ffff 00 00'));
    expect(() => envelope(new Uint8Array(65_536))).toThrow(RangeError);
  });
});

describe('when data has been received', () => {
  it('its first packet is returned, together with the data after it', () => {
    expect(extract(bytes('0001 00 01 aa  0001 00 02 bb'))).toMatchObject({
      isComplete: true,
      type: PacketType.IV,
      data: bytes('aa'),
      remainingData: bytes('0001 00 02 bb'),
    });
  });

  it('an empty packet is returned once the next packet begins', () => {
    const emptyPacket = '0000 00 02';
    const startOfNextPacket = '00';

    // The fifth byte matters: with the four header bytes alone, the same packet would count as
    // incomplete.
    expect(extract(bytes(emptyPacket + startOfNextPacket))).toMatchObject({
      isComplete: true,
      data: bytes(''),
      remainingData: bytes(startOfNextPacket),
    });
  });

  it('the packet may have an unknown protocol', () => {
    const packet = extract(bytes('0001 09 02 ff'));
    expect(packet).toMatchObject({ isComplete: true, protocol: 9, type: 2, data: bytes('ff') });
    // The stream ends exactly with the payload, so the property is absent, not an empty array.
    expect(packet).not.toHaveProperty('remainingData');
  });

  it.each([
    ['the header is incomplete', '000a 00'],
    ['the payload is incomplete', '000a 00 02 010203040506'],
    ['only the header of an empty packet has arrived', '0000 00 02'], // harmless, because it has no content
  ])('there is no complete packet yet if %s', (_, hex) => {
    const packet = extract(bytes(hex));
    expect(packet.isComplete).toBe(false);
    expect(packet).not.toHaveProperty('remainingData');
  });

  it('an incomplete packet contains the part of its payload that has arrived', () => {
    // The header announces 0x0a, so 10 bytes, of which six are here.
    expect(extract(bytes('000a 00 02 010203040506')).data).toEqual(bytes('010203040506'));
  });
});

// The number of blocks is rounded up: 17 bytes need two blocks, which leaves 15 spaces, and the
// four bytes of éé leave 12. An empty text gets no block at all.
it.each([
  ['nothing', { text: '', padded: '' }],
  ['a text of one block', { text: '0123456789abcdef', padded: '0123456789abcdef' }],
  ['a longer text', { text: '0123456789abcdefg', padded: `0123456789abcdefg${' '.repeat(15)}` }],
  ['letters of two bytes', { text: 'éé', padded: `éé${' '.repeat(12)}` }],
])('pads %s with spaces to whole blocks of 16 bytes', (_, { text, padded }) => {
  expect(Buffer.from(pad(text)).toString()).toBe(padded);
});
