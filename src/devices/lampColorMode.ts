/** Values of a lamp's state "mode". A running scene reports "cmd"; "scene" is how the app shows it. */
export const LampColorMode = { RGB: 'rgb', CCT: 'cct', CMD: 'cmd', SCENE: 'scene' } as const;
export type LampColorMode = (typeof LampColorMode)[keyof typeof LampColorMode];
