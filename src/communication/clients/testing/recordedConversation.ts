import { isDeepStrictEqual } from 'node:util';
import recorded from '../../../../simulated-home/devices/encryptedExchange.json' with { type: 'json' };
import type { DeviceMessage } from '../../messages/deviceMessage';

/**
 * The start of a conversation: the device has identified itself, and both sides have sent their half of the
 * initialisation vectors.
 */
const [, phoneHalf, deviceHalf, ...packets] = recorded.exchange;

/** A recorded conversation between a phone and a lamp. Its packets are encrypted with the lamp's key. */
export const conversation = {
  aesKey: recorded.aesKey,
  phoneHalf: Buffer.from(phoneHalf!.half!, 'hex'),
  /** The packet that contains the phone's half. */
  handshakePacket: Buffer.from(phoneHalf!.bytes, 'hex'),
  deviceHalf: Buffer.from(deviceHalf!.half!, 'hex'),
  /** All packets that the lamp has sent, as one stream. */
  bytesFromLamp: Buffer.concat(
    packets.filter(({ from }) => from === 'device').map(({ bytes }) => Buffer.from(bytes, 'hex')),
  ),
};

/** Returns the packet in which the phone has sent this message at this time. Throws if there is none. */
export function findPacketFromRecordedPhone(sent: { time: string; message: DeviceMessage }): Uint8Array {
  const timedMessage = { ...sent.message, ts: Date.parse(sent.time) };
  const packet = packets.find(
    (entry) => entry.from === 'phone' && isDeepStrictEqual(entry.message, timedMessage),
  );
  if (!packet) throw new Error(`Not in the recording: ${JSON.stringify(timedMessage)}`);
  return Uint8Array.from(Buffer.from(packet.bytes, 'hex'));
}

/** Returns the bytes in which the lamp has sent these messages. Throws if it has sent others. */
export function findBytesFromRecordedLamp(messages: DeviceMessage[]): Uint8Array {
  const recordedMessages = packets.filter(({ from }) => from === 'device').map(({ message }) => message);
  if (!isDeepStrictEqual(recordedMessages, messages))
    throw new Error(`The lamp has sent ${JSON.stringify(recordedMessages)}`);
  return conversation.bytesFromLamp;
}
