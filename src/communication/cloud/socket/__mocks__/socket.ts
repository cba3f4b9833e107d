/** For tests that need no cloud: says and hears nothing. */
export const socket = { emit() {}, on() {}, io: { on() {} } };
