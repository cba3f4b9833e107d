import { expect, it, vi } from 'vitest';
import recorded from './encryptedExchange.json' with { type: 'json' };
import { EncryptedLink } from './encryptedLink.ts';

/*
 * `EncryptedLink` is a device's end of a connection to a phone. The tests repeat a recorded conversation:
 *
 * 1. The device introduces itself.
 * 2. The phone sends half of the initialisation vector for the encryption.
 * 3. The device answers with the other half.
 * 4. Both send encrypted messages.
 */
const device = { sentBytes: bytesFrom('device'), messages: decryptedMessagesFrom('device') };
const phone = { sentBytes: bytesFrom('phone'), messages: decryptedMessagesFrom('phone') };
const [phoneHalfOfVector] = phone.sentBytes;

it('a device sends the same bytes as in the recording', () => {
  const { link, send } = openRecordedLink(); // sends the introduction

  link.receive(toBytes(phoneHalfOfVector!)); // the link answers with the other half
  for (const message of device.messages) link.send(message);

  const sent = send.mock.calls.map(([bytes]) => bytes.toString('hex'));
  expect(sent).toEqual(device.sentBytes);
});

it('a device understands the recorded messages of the phone', () => {
  const { link, onMessage } = openRecordedLink();

  for (const bytes of phone.sentBytes) link.receive(toBytes(bytes));

  const received = onMessage.mock.calls.map(([message]) => message);
  expect(received).toEqual(phone.messages);
});

it('a device understands all messages wherever the stream is split', () => {
  const stream = toBytes(phone.sentBytes.join(''));

  for (let cut = 1; cut < stream.length; cut++) {
    const { link, onMessage } = openRecordedLink();
    link.receive(stream.subarray(0, cut));
    link.receive(stream.subarray(cut));

    const received = onMessage.mock.calls.map(([message]) => message);
    expect(received, `split after ${cut} bytes`).toEqual(phone.messages);
  }
});

it('a device refuses a message that is encrypted with another key', () => {
  const { link } = openRecordedLink();
  link.receive(toBytes(phoneHalfOfVector!));
  const header = '0010' + '00' + '02'; // the length (16 bytes), a zero, and the type "encrypted"
  const encryptedWithAnotherKey = '5a'.repeat(16); // any bytes will do, because the device can't decrypt them to JSON

  expect(() => link.receive(toBytes(header + encryptedWithAnotherKey))).toThrow(SyntaxError);
});

const toBytes = (hex: string) => Buffer.from(hex, 'hex');

/** Returns everything that one side sent over the network, in hexadecimal. */
function bytesFrom(side: 'device' | 'phone') {
  return recorded.exchange.filter(({ from }) => from === side).map(({ bytes }) => bytes);
}

function decryptedMessagesFrom(side: 'device' | 'phone') {
  const [_introduction, _phoneHalfOfVector, _deviceHalfOfVector, ...encrypted] = recorded.exchange;
  return encrypted.filter(({ from }) => from === side).map(({ message }) => message!);
}

/** Opens a link with the key and the random bytes of the recording. */
function openRecordedLink() {
  const [introduction, _phoneHalfOfVector, deviceHalfOfVector] = recorded.exchange;
  const send = vi.fn<(bytes: Buffer) => void>();
  const onMessage = vi.fn();
  const link = new EncryptedLink({
    ident: introduction!.message!.ident!,
    aesKey: recorded.aesKey,
    createIvHalf: () => toBytes(deviceHalfOfVector!.half!),
    send,
    onMessage,
  });
  return { link, send, onMessage };
}
