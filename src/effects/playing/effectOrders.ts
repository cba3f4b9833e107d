import { CommandRoutineAction, CommandType } from '#/communication/messages/commands';
import type { DeviceMessage } from '#/communication/messages/deviceMessage';
import { SCENE_SLOT_ID } from '#/control/CommandQueue';
import type { Effect } from '#/devices/effects/effect';

/** More than one command goes round until something else replaces it. */
export const goRound = (commands: string): string =>
  commands.split(';').length > 2 ? `${commands}l 0;` : commands;

/** A scenario ends by itself. */
const scriptOf = ({ commands, duration }: Effect): string => (duration ? commands : goRound(commands));

export interface EffectOrders {
  firstCommand: DeviceMessage;
  /** Only for devices that can't store and start with one command. */
  secondCommand?: DeviceMessage;
}

/** What devices have to be told to play an effect. */
export function getEffectOrders(effect: Effect, canRun: boolean, commands = scriptOf(effect)): EffectOrders {
  const order = (action: CommandRoutineAction, script = {}) => ({
    type: CommandType.ROUTINE,
    ...script,
    action,
  });
  const script = { commands, id: SCENE_SLOT_ID, scene: String(effect.id) };
  if (canRun) return { firstCommand: order(CommandRoutineAction.RUN, script) };
  return {
    firstCommand: order(CommandRoutineAction.PUT, script),
    secondCommand: order(CommandRoutineAction.START, { id: SCENE_SLOT_ID }),
  };
}
