import { z } from 'zod';
import { MessageType } from '#/communication/messages/commands';
import { listOfReadable } from '#/core/listOfReadable';
import { maybe } from '#/core/maybe';

const answersSchema = maybe(
  listOfReadable(
    z.looseObject({
      /** The cloud's id of the device. */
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

/** The devices, by the cloud's ids, of which the answer to a command for a group says that they did not take it. */
export function findRefusals(answer: unknown): string[] {
  const { firstCommandResponse = [], secondCommandResponse = [] } = groupAnswerSchema.parse(answer);
  return [...firstCommandResponse, ...secondCommandResponse]
    .filter(({ type, connected, error }) => connected === false || type === MessageType.ERROR || error)
    .map(({ deviceId }) => deviceId);
}
