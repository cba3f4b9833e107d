import { expect, it, vi } from 'vitest';
import recorded from './encryptedExchange.json' with { type: 'json' };
import { EncryptedLink } from './encryptedLink.ts';

/** A recorded conversation: first the handshake, then encrypted messages in both directions. */
const [ident, phoneHalf, deviceHalf, ...messages] = recorded.exchange;
const phoneMessages = messages.filter(({ from }) => from === 'phone');
const deviceMessages = messages.filter(({ from }) => from === 'device');

it('a device sends the recorded messages byte for byte', () => {
  const { link, send } = openRecordedLink();
  link.receive(toBytes(phoneHalf!.bytes));

  for (const { message } of deviceMessages) link.send(message!);

  const sent = send.mock.calls.map(([bytes]) => bytes.toString('hex'));
  expect(sent).toEqual([ident, deviceHalf, ...deviceMessages].map((each) => each!.bytes));
});

it('a device understands the recorded messages of the phone', () => {
  const { link, onMessage } = openRecordedLink();
  link.receive(toBytes(phoneHalf!.bytes));

  for (const { bytes } of phoneMessages) link.receive(toBytes(bytes));

  const received = onMessage.mock.calls.map(([message]) => message);
  expect(received).toEqual(phoneMessages.map(({ message }) => message));
});

it('a device understands all messages wherever the stream is split', () => {
  const stream = toBytes([phoneHalf!, ...phoneMessages].map(({ bytes }) => bytes).join(''));

  for (let cut = 1; cut < stream.length; cut++) {
    const { link, onMessage } = openRecordedLink();
    link.receive(stream.subarray(0, cut));
    link.receive(stream.subarray(cut));
    expect(onMessage).toHaveBeenCalledTimes(phoneMessages.length);
  }
});

it('a device refuses a phone with another key', () => {
  const { link } = openRecordedLink();
  link.receive(toBytes(phoneHalf!.bytes));
  const header = '00100002'; // 16 bytes, encrypted

  expect(() => link.receive(toBytes(header + '5a'.repeat(16)))).toThrow();
});

const toBytes = (hex: string) => Buffer.from(hex, 'hex');

/** Opens a link with the key and the random bytes of the recording. */
function openRecordedLink() {
  const send = vi.fn<(bytes: Buffer) => void>();
  const onMessage = vi.fn();
  const link = new EncryptedLink({
    ident: ident!.message!.ident!,
    aesKey: recorded.aesKey,
    createIvHalf: () => toBytes(deviceHalf!.half!),
    send,
    onMessage,
  });
  return { link, send, onMessage };
}
