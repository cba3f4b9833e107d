export const socket = { emit() {}, on() {}, io: { on() {} } };
