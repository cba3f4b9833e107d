import { expect, it } from 'vitest';
import recording from './encryptedExchange.json' with { type: 'json' };
import { EncryptedLink } from './encryptedLink.ts';

// A lamp and a phone encrypt what they say to each other. A conversation between them was recorded: the messages, and the
// packets that contain them. First, the lamp sends its id. Then each side sends random bytes, which both need for the
// encryption.

const packetsFromLamp = recording.exchange.filter(({ from }) => from === 'device');
const packetsFromPhone = recording.exchange.filter(({ from }) => from === 'phone');
const [id, randomFromLamp, ...messagesFromLamp] = packetsFromLamp;
const [randomFromPhone, ...messagesFromPhone] = packetsFromPhone;
const bytesFromPhone = Buffer.from(packetsFromPhone.map(({ bytes }) => bytes).join(''), 'hex');

it('a lamp encrypts its messages as in the recording', () => {
  const { lamp, sentPackets } = startLamp();
  lamp.receive(Buffer.from(randomFromPhone!.bytes, 'hex'));

  for (const { message } of messagesFromLamp) lamp.send(message!);

  expect(sentPackets).toEqual(packetsFromLamp.map(({ bytes }) => bytes));
});

it('a lamp decrypts the phone’s messages, wherever the network splits the packets', () => {
  for (let position = 0; position < bytesFromPhone.length; position++) {
    const { lamp, receivedMessages } = startLamp();

    lamp.receive(bytesFromPhone.subarray(0, position));
    lamp.receive(bytesFromPhone.subarray(position));

    const messages = messagesFromPhone.map(({ message }) => message);
    expect(receivedMessages, `split after ${position} bytes`).toEqual(messages);
  }
});

it('a lamp with another key refuses the phone’s messages', () => {
  const { lamp } = startLamp({ aesKey: '00112233445566778899aabbccddeeff' });

  expect(() => lamp.receive(bytesFromPhone)).toThrow(SyntaxError); // what it decrypts is no JSON
});

/** Starts the lamp of the recording, with the same id and random bytes. By default, it also has the same key. */
function startLamp({ aesKey = recording.aesKey } = {}) {
  const sentPackets: string[] = [];
  const receivedMessages: object[] = [];
  const lamp = new EncryptedLink({
    ident: id!.message!.ident!,
    aesKey,
    createIvHalf: () => Buffer.from(randomFromLamp!.half!, 'hex'),
    send: (packet) => sentPackets.push(packet.toString('hex')),
    onMessage: (message) => receivedMessages.push(message),
  });
  return { lamp, sentPackets, receivedMessages };
}
