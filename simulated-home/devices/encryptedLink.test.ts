import { expect, it, vi } from 'vitest';
import recorded from './encryptedExchange.json' with { type: 'json' };
import { EncryptedLink } from './encryptedLink.ts';

/*
 * A recorded conversation. First, the device introduces itself, and both sides send half of the initialisation vector for
 * the encryption. After that, they exchange encrypted messages. `bytes` is what goes over the network, in hexadecimal.
 * `message` is the content of a message, and `half` is a half of the vector.
 */
const [introduction, phoneHalfOfIv, deviceHalfOfIv, ...messages] = recorded.exchange;
const phoneMessages = messages.filter(({ from }) => from === 'phone');
const deviceMessages = messages.filter(({ from }) => from === 'device');

it('a device sends the recorded messages byte for byte', () => {
  const { link, send } = openRecordedLink();
  link.receive(toBytes(phoneHalfOfIv!.bytes));

  for (const { message } of deviceMessages) link.send(message!);

  const sent = send.mock.calls.map(([bytes]) => bytes.toString('hex'));
  expect(sent).toEqual([introduction, deviceHalfOfIv, ...deviceMessages].map((each) => each!.bytes));
});

it('a device understands the recorded messages of the phone', () => {
  const { link, onMessage } = openRecordedLink();
  link.receive(toBytes(phoneHalfOfIv!.bytes));

  for (const { bytes } of phoneMessages) link.receive(toBytes(bytes));

  const received = onMessage.mock.calls.map(([message]) => message);
  expect(received).toEqual(phoneMessages.map(({ message }) => message));
});

it('a device understands all messages wherever the stream is split', () => {
  const stream = toBytes([phoneHalfOfIv!, ...phoneMessages].map(({ bytes }) => bytes).join(''));

  for (let cut = 1; cut < stream.length; cut++) {
    const { link, onMessage } = openRecordedLink();
    link.receive(stream.subarray(0, cut));
    link.receive(stream.subarray(cut));
    expect(onMessage.mock.calls).toEqual(phoneMessages.map(({ message }) => [message]));
  }
});

it('a device refuses a phone with another key', () => {
  const { link } = openRecordedLink();
  link.receive(toBytes(phoneHalfOfIv!.bytes));
  const header = '0010' + '00' + '02'; // the length (16 bytes), a zero, and the type "encrypted"
  const encryptedWithAnotherKey = '5a'.repeat(16);

  // With the wrong key, the decrypted text is no JSON.
  expect(() => link.receive(toBytes(header + encryptedWithAnotherKey))).toThrow(SyntaxError);
});

const toBytes = (hex: string) => Buffer.from(hex, 'hex');

/** Opens a link with the key and the random bytes of the recording. */
function openRecordedLink() {
  const send = vi.fn<(bytes: Buffer) => void>();
  const onMessage = vi.fn();
  const link = new EncryptedLink({
    ident: introduction!.message!.ident!,
    aesKey: recorded.aesKey,
    createIvHalf: () => toBytes(deviceHalfOfIv!.half!),
    send,
    onMessage,
  });
  return { link, send, onMessage };
}
