import { runningModeChoices } from '#/control/appliances/runningModeChoices';

/** The modes that scenarios and schedules can use, in the order of their buttons. */
export const runningModes = runningModeChoices.map(({ runningMode, Icon }) => ({
  mode: runningMode,
  icon: Icon,
}));

export const runningModeInfo = new Map(runningModes.map((info) => [info.mode, info]));
