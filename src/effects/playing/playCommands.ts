import { CommandRoutineAction, CommandType } from '#/communication/messages/commands';
import type { DeviceMessage } from '#/communication/messages/deviceMessage';
import { SCENE_SLOT_ID } from '#/control/CommandQueue';
import type { Effect } from '#/devices/effects/effect';

/** Makes a script of several commands repeat until something else replaces it. */
export const repeatScript = (commands: string): string =>
  commands.split(';').length > 2 ? `${commands}l 0;` : commands;

/** A scenario has a duration and ends on its own, so it isn't repeated. */
const scriptOf = ({ commands, duration }: Effect): string => (duration ? commands : repeatScript(commands));

export interface PlayCommands {
  firstCommand: DeviceMessage;
  /** Only for devices that can't store and start an effect with one command. */
  secondCommand?: DeviceMessage;
}

/** Returns the commands that play an effect. `canRun`: whether the device can store and start it with one command. */
export function getPlayCommands(effect: Effect, canRun: boolean, commands = scriptOf(effect)): PlayCommands {
  const createCommand = (action: CommandRoutineAction, script = {}) => ({
    type: CommandType.ROUTINE,
    ...script,
    action,
  });
  const script = { commands, id: SCENE_SLOT_ID, scene: String(effect.id) };
  if (canRun) return { firstCommand: createCommand(CommandRoutineAction.RUN, script) };
  return {
    firstCommand: createCommand(CommandRoutineAction.PUT, script),
    secondCommand: createCommand(CommandRoutineAction.START, { id: SCENE_SLOT_ID }),
  };
}
