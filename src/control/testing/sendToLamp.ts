import { sendCommand } from '../deviceOperations';

export interface SentCommand {
  /** "waiting", "success" or an error. */
  outcome: unknown;
}

/**
 * Sends a command to the device "lamp", such as "list", or "put 201" for the slot with this number. What becomes of the
 * command can be read from the result. The command `next` is sent as soon as the first one has succeeded.
 */
export function sendToLamp(command: string, { next }: { next?: string } = {}): SentCommand {
  const sent: SentCommand = { outcome: 'waiting' };
  const [action, slot] = command.split(' ');
  const fields = slot === undefined ? {} : { id: slot, scene: '', commands: 's 1;' };
  sendCommand('lamp', 'routine', { action, ...fields })!.then(
    (answer) => {
      sent.outcome = answer === true ? 'success' : answer;
      if (next) sendToLamp(next);
    },
    (error) => {
      sent.outcome = error;
    },
  );
  return sent;
}
