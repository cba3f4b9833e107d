/** The types of commands for a device, except "factory_reset" (see `deviceOperations.ts`). */
export const CommandType = { ROUTINE: 'routine', GEO: 'geo' } as const;
/**
 * Shares its name with the constant, so one import gives both the values and their union, here
 * "routine" or "geo".
 */
export type CommandType = (typeof CommandType)[keyof typeof CommandType];

/**
 * Only `RUN` and `STOP` carry the prefix "routine_" in their values.
 */
export const CommandRoutineAction = {
  PUT: 'put',
  LIST: 'list',
  DELETE: 'delete',
  START: 'start',
  COUNT: 'count',
  RUN: 'routine_run',
  STOP: 'routine_stop',
} as const;
export type CommandRoutineAction = (typeof CommandRoutineAction)[keyof typeof CommandRoutineAction];

/**
 * Keys and values can differ: `ROUTINE` is "routine_list" here, but "routine" in `CommandType`.
 */
export const MessageType = {
  SCAN_WIFI: 'scan_wifi',
  STATUS: 'status',
  CONFIGURE: 'configure',
  PING: 'ping',
  PONG: 'pong',
  SUCCESS: 'success',
  ERROR: 'error',
  ROUTINE: 'routine_list',
  SLOT_COUNT: 'slot_count',
  STATE_CHANGE: 'statechange',
  REQUEST: 'request',
  FW_UPDATE: 'fw_update',
} as const;
export type MessageType = (typeof MessageType)[keyof typeof MessageType];
