import { expect, it } from 'vitest';
import recorded from './encryptedExchange.json' with { type: 'json' };
import { EncryptedLink } from './encryptedLink.ts';

// The tests repeat a recorded conversation. First, the device introduces itself. Then the phone and the device each
// send half of a random vector for the encryption. All further messages are encrypted.
const [introduction, vectorHalfOfPhone, vectorHalfOfDevice, ...encryptedExchange] = recorded.exchange;

it('a device sends the recorded bytes', () => {
  const { link, sentBytes } = openDeviceThatIntroducesItself();

  link.receive(toBytes(vectorHalfOfPhone!.bytes)); // the device answers with its own half
  for (const message of encryptedMessagesFrom('device')) link.send(message);

  expect(sentBytes).toEqual([
    introduction!.bytes,
    vectorHalfOfDevice!.bytes,
    ...encryptedBytesFrom('device'),
  ]);
});

it('a device understands the recorded messages of the phone', () => {
  const { link, receivedMessages } = openDeviceThatIntroducesItself();

  link.receive(toBytes(vectorHalfOfPhone!.bytes));
  for (const bytes of encryptedBytesFrom('phone')) link.receive(toBytes(bytes));

  expect(receivedMessages).toEqual(encryptedMessagesFrom('phone'));
});

it('a device understands the phone wherever the stream of bytes is split', () => {
  const stream = toBytes([vectorHalfOfPhone!.bytes, ...encryptedBytesFrom('phone')].join(''));

  for (let cut = 1; cut < stream.length; cut++) {
    const { link, receivedMessages } = openDeviceThatIntroducesItself();
    link.receive(stream.subarray(0, cut));
    link.receive(stream.subarray(cut));

    expect(receivedMessages, `split after ${cut} bytes`).toEqual(encryptedMessagesFrom('phone'));
  }
});

it('a device refuses a message that is encrypted with another key', () => {
  const { link } = openDeviceThatIntroducesItself();
  link.receive(toBytes(vectorHalfOfPhone!.bytes));
  const header = '00100002'; // 16 bytes follow (0010), which are encrypted (02)
  const encryptedWithAnotherKey = '5a'.repeat(16); // any bytes that the device's key doesn't decrypt to JSON

  expect(() => link.receive(toBytes(header + encryptedWithAnotherKey))).toThrow(SyntaxError);
});

type Sender = 'phone' | 'device';

function encryptedBytesFrom(sender: Sender) {
  return encryptedExchange.filter(({ from }) => from === sender).map(({ bytes }) => bytes);
}

function encryptedMessagesFrom(sender: Sender) {
  return encryptedExchange.filter(({ from }) => from === sender).map(({ message }) => message!);
}

/** Creates the device's end of the connection, with the recorded key. */
function openDeviceThatIntroducesItself() {
  const sentBytes: string[] = [];
  const receivedMessages: object[] = [];
  const link = new EncryptedLink({
    ident: introduction!.message!.ident!,
    aesKey: recorded.aesKey,
    createIvHalf: () => toBytes(vectorHalfOfDevice!.half!),
    send: (bytes) => sentBytes.push(bytes.toString('hex')),
    onMessage: (message) => receivedMessages.push(message),
  });
  return { link, sentBytes, receivedMessages };
}

function toBytes(hex: string) {
  return Buffer.from(hex, 'hex');
}
