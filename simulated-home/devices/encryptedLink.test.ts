import { expect, it } from 'vitest';
import { recording, startRecordedLamp } from './testing/recordedLamp.ts';

// A lamp and a phone encrypt what they say to each other. A conversation between them was recorded: the messages, and
// the encrypted packets that contain them.

it('a lamp encrypts its messages as in the recording', () => {
  const lamp = startRecordedLamp();
  lamp.receive(recording.greetingFromPhone);

  for (const message of recording.messagesFromLamp) lamp.send(message);

  expect(lamp.sentPackets).toEqual(recording.packetsFromLamp);
});

it('a lamp decrypts the phone’s messages', () => {
  const lamp = startRecordedLamp();

  for (const packet of recording.packetsFromPhone) lamp.receive(packet);

  expect(lamp.receivedMessages).toEqual(recording.messagesFromPhone);
});

it('a lamp understands the phone even if the network splits a packet, wherever that is', () => {
  const allBytes = Buffer.concat(recording.packetsFromPhone);

  for (let position = 1; position < allBytes.length; position++) {
    const lamp = startRecordedLamp();
    lamp.receive(allBytes.subarray(0, position));
    lamp.receive(allBytes.subarray(position));

    expect(lamp.receivedMessages, `split after ${position} bytes`).toEqual(recording.messagesFromPhone);
  }
});

it('a lamp with another key refuses the phone’s messages', () => {
  const lamp = startRecordedLamp({ key: '00112233445566778899aabbccddeeff' });
  const allBytes = Buffer.concat(recording.packetsFromPhone);

  expect(() => lamp.receive(allBytes)).toThrow(SyntaxError); // what it decrypts is no JSON
});
