import { expect, test } from 'vitest';
import recorded from './encryptedExchange.json' with { type: 'json' };
import { EncryptedLink } from './encryptedLink.ts';

const { aesKey, exchange } = recorded;
const [ident, phoneHalf, deviceHalf, ...messages] = exchange;
const from = (end: string) => messages.filter((entry) => entry.from === end);

function open() {
  const sent: string[] = [];
  const received: unknown[] = [];
  const link = new EncryptedLink({
    ident: ident!.message!.ident!,
    aesKey,
    createIvHalf: () => Buffer.from(deviceHalf!.half!, 'hex'),
    send: (bytes) => sent.push(bytes.toString('hex')),
    onMessage: (message) => received.push(message),
  });
  return { link, sent, received };
}

test('reproduces the recorded exchange byte for byte', () => {
  const { link, sent, received } = open();
  link.receive(Buffer.from(phoneHalf!.bytes, 'hex'));
  for (const { message } of from('device')) link.send(message!);
  expect(sent).toEqual([ident!.bytes, deviceHalf!.bytes, ...from('device').map(({ bytes }) => bytes)]);
  for (const { bytes } of from('phone')) link.receive(Buffer.from(bytes, 'hex'));
  expect(received).toEqual(from('phone').map(({ message }) => message));
});

test('reads all messages wherever the stream is split', () => {
  const stream = Buffer.from([phoneHalf!, ...from('phone')].map(({ bytes }) => bytes).join(''), 'hex');
  for (let cut = 1; cut < stream.length; cut++) {
    const { link, received } = open();
    link.receive(stream.subarray(0, cut));
    link.receive(stream.subarray(cut));
    expect(received).toHaveLength(from('phone').length);
  }
});

test('refuses a phone with another key', () => {
  const { link } = open();
  link.receive(Buffer.from(phoneHalf!.bytes, 'hex'));
  expect(() => link.receive(Buffer.from(`00100002${'5a'.repeat(16)}`, 'hex'))).toThrow();
});
