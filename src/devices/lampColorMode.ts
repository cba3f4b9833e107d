/** Values of a lamp's state "mode". While a scene is running, lamps report "cmd", which the app shows as "scene". */
export const LampColorMode = { RGB: 'rgb', CCT: 'cct', CMD: 'cmd', SCENE: 'scene' } as const;
export type LampColorMode = (typeof LampColorMode)[keyof typeof LampColorMode];
