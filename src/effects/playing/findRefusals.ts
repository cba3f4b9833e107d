import { z } from 'zod';
import { MessageType } from '#/communication/messages/commands';
import { listOfValid } from '#/core/listOfValid';
import { maybe } from '#/core/maybe';

const answersSchema = maybe(
  listOfValid(
    z.looseObject({
      /** The id of the device in the cloud. */
      deviceId: z.string(),
      type: maybe(z.string()),
      connected: maybe(z.boolean()),
      error: maybe(z.string()),
    }),
  ),
);
const groupAnswerSchema = z
  .looseObject({ firstCommandResponse: answersSchema, secondCommandResponse: answersSchema })
  .catch({});

/** Returns the cloud ids of the devices that didn't accept a group command, according to the cloud's response. */
export function findRefusals(answer: unknown): string[] {
  const { firstCommandResponse = [], secondCommandResponse = [] } = groupAnswerSchema.parse(answer);
  return [...firstCommandResponse, ...secondCommandResponse]
    .filter(({ type, connected, error }) => connected === false || type === MessageType.ERROR || error)
    .map(({ deviceId }) => deviceId);
}
