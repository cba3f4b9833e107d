import { runningModeChoices } from '#/control/appliances/runningModeChoices';

/** The modes that a scenario or a schedule can name, in the order of every strip of buttons. */
export const runningModes = runningModeChoices.map(({ runningMode, Icon }) => ({
  mode: runningMode,
  icon: Icon,
}));

export const runningModeInfo = new Map(runningModes.map((info) => [info.mode, info]));
