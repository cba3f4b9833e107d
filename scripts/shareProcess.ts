import { afterAll, vi } from 'vitest';

/*
 * Unit tests share a few processes, in which one test file runs after the other. Each file gets new modules of the app.
 * What the file leaves behind is stopped or reset: timers, a simulated clock, changed globals and environment variables.
 */

vi.resetModules();

const { setTimeout, setInterval } = globalThis;
const timers: NodeJS.Timeout[] = [];
const addToTimers: ProxyHandler<typeof setTimeout | typeof setInterval> = {
  apply(start, self, args) {
    const timer = Reflect.apply(start, self, args);
    timers.push(timer);
    return timer;
  },
};
Object.assign(globalThis, {
  setTimeout: new Proxy(setTimeout, addToTimers),
  setInterval: new Proxy(setInterval, addToTimers),
});

afterAll(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
  Object.assign(globalThis, { setTimeout, setInterval });
  for (const timer of timers) clearTimeout(timer);
});
