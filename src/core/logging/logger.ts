import { CONSOLE_TAG_COLOR } from '../environment';
import { debugSocket, SUBSCRIBE_EVENTS } from './debugSocket';

/** The levels of the crash reporter. */
export const LogLevel = {
  Fatal: 'fatal',
  Error: 'error',
  Warning: 'warning',
  Log: 'log',
  Info: 'info',
  Debug: 'debug',
} as const;

const sgr = (code: number) => `\x1b[${code}m`;

/** Terminal colours and styles, by the names that the build setting `CONSOLE_TAG_COLOR` may have. */
const colors = {
  Reset: sgr(0),
  Bright: sgr(1),
  Dim: sgr(2),
  Underscore: sgr(4),
  Blink: sgr(5),
  Reverse: sgr(7),
  Hidden: sgr(8),
  FgBlack: sgr(30),
  FgRed: sgr(31),
  FgGreen: sgr(32),
  FgYellow: sgr(33),
  FgBlue: sgr(34),
  FgMagenta: sgr(35),
  FgCyan: sgr(36),
  FgWhite: sgr(37),
};

const chosenColor = Object.hasOwn(colors, CONSOLE_TAG_COLOR)
  ? colors[CONSOLE_TAG_COLOR as keyof typeof colors]
  : colors.FgWhite;

/** Tags that log too much. Their lines are never printed. */
const mutedTags = new Set([
  'AppLaunchManager',
  'APP_LAUNCH_MACHINE',
  'RERENDER TILE DETECTOR',
  'CloudConnectionManager',
]);

/**
 * Prints tagged lines to the console during development, and mirrors them to the debug server.
 *
 * `logger` is for following what happens while you work: set `logger.isDevMode = true` in `src/app/start.tsx`, and open
 * the browser's console. `log` and `warn` (log.ts) are for errors. Only warnings are sent to the crash reporter.
 * `addTrace` (trace.ts) records the behaviour of connections for an administrator, who switches it on and reads it in
 * the app.
 */
export class Logger {
  /** While this is off, nothing is printed or sent. */
  isDevMode = false;
  /** Whether the lines are sent to the debug server as well. */
  emitSocketFlag = true;

  log = this.operation(chosenColor);
  logGreen = this.operation(colors.FgGreen);
  logCyan = this.operation(colors.FgCyan);
  logWhite = this.operation(colors.FgWhite);
  /** Uses `console.log`, since on a handset `console.error` opens the developer overlay. */
  error = this.operation(colors.FgRed);
  warn = this.operation(colors.FgYellow, 'warn');

  private operation(color: string, output: 'log' | 'warn' = 'log') {
    return (tag: string, ...values: unknown[]): void => {
      if (!this.isDevMode || this.runTagGuard(tag)) return;
      console[output](`${this.colorizeTag(tag, color)}:`, ...values);
      if (this.emitSocketFlag) this.emitter(tag, values);
    };
  }

  private colorizeTag(tag: string, color: string): string {
    return `${color}${tag}${colors.Reset}`;
  }

  private runTagGuard(tag: string): boolean {
    return mutedTags.has(tag);
  }

  private emitter(tag: string, values: unknown[]): void {
    debugSocket.send(SUBSCRIBE_EVENTS.CONSOLE, { tag, args: [values], platform: 'android' });
  }
}

export const logger = new Logger();
