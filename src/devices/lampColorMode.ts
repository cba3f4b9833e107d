/**
 * Values of a lamp's state "mode". While a scene is running, lamps report "cmd". If the app knows the scene, it uses
 * "scene" instead.
 */
export const LampColorMode = { RGB: 'rgb', CCT: 'cct', CMD: 'cmd', SCENE: 'scene' } as const;
export type LampColorMode = (typeof LampColorMode)[keyof typeof LampColorMode];
