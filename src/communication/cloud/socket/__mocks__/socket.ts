/** For tests that need no cloud: neither sends nor receives anything. */
export const socket = { emit() {}, on() {}, io: { on() {} } };
