import recorded from '../../../../simulated-home/devices/encryptedExchange.json' with { type: 'json' };

/**
 * The start of a conversation: the device has identified itself, and both sides have sent their half of the
 * initialisation vectors.
 */
const [, phoneHalf, deviceHalf, ...packets] = recorded.exchange;
const sentBy = (sender: 'phone' | 'device') => packets.filter(({ from }) => from === sender);

/** A recorded conversation between a phone and a lamp. Its packets are encrypted with the lamp's key. */
export const conversation = {
  aesKey: recorded.aesKey,
  phoneHalf: Buffer.from(phoneHalf!.half!, 'hex'),
  /** The packet that contains the phone's half. */
  handshakePacket: Buffer.from(phoneHalf!.bytes, 'hex'),
  deviceHalf: Buffer.from(deviceHalf!.half!, 'hex'),
  /** What the phone has sent, and when. The packets also contain that time. */
  fromPhone: sentBy('phone').map(({ message, bytes }) => {
    const { ts: sentAt, ...sentMessage } = message as { ts: number };
    return { sentAt, message: sentMessage, packet: Uint8Array.from(Buffer.from(bytes, 'hex')) };
  }),
  /** All packets that the lamp has sent, as one stream. */
  fromLamp: Buffer.concat(sentBy('device').map(({ bytes }) => Buffer.from(bytes, 'hex'))),
};
