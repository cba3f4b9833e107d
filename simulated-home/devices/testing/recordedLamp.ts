import recorded from '../encryptedExchange.json' with { type: 'json' };
import { EncryptedLink } from '../encryptedLink.ts';

type Sender = 'phone' | 'device';

const packetsFrom = (sender: Sender) =>
  recorded.exchange.filter(({ from }) => from === sender).map(({ bytes }) => Buffer.from(bytes, 'hex'));

/** Returns the messages in the encrypted packets of one side. Only the lamp's id ("ident") isn't encrypted. */
const encryptedMessagesFrom = (sender: Sender) =>
  recorded.exchange
    .filter(({ from, message }) => from === sender && message && message.type !== 'ident')
    .map(({ message }) => message!);

/** A recorded conversation between a lamp and a phone. */
export const recording = {
  /** The first packet of the phone. It contains random bytes, which both sides need for the encryption. */
  greetingFromPhone: packetsFrom('phone')[0]!,
  /** All packets from the phone, including the greeting. */
  packetsFromPhone: packetsFrom('phone'),
  messagesFromPhone: encryptedMessagesFrom('phone'),
  /** All packets from the lamp, including its id and its own random bytes. */
  packetsFromLamp: packetsFrom('device'),
  messagesFromLamp: encryptedMessagesFrom('device'),
};

/** Starts the lamp of the recording, with the same id and random bytes. By default, it also has the same key. */
export function startRecordedLamp({ key = recorded.aesKey } = {}) {
  const sentPackets: Buffer[] = [];
  const receivedMessages: object[] = [];
  const link = new EncryptedLink({
    ident: recorded.exchange[0]!.message!.ident!,
    aesKey: key,
    createIvHalf: () => Buffer.from('f1f2f3f4f5f6f7f8', 'hex'),
    send: (packet) => sentPackets.push(packet),
    onMessage: (message) => receivedMessages.push(message),
  });
  return {
    sentPackets,
    receivedMessages,
    send: (message: Record<string, unknown>) => link.send(message),
    receive: (bytes: Buffer) => link.receive(bytes),
  };
}
