import { CONSOLE_TAG_COLOR } from '../environment';
import { debugSocket, SUBSCRIBE_EVENTS } from './debugSocket';

/** The level words of the crash reporter. */
export const LogLevel = {
  Fatal: 'fatal',
  Error: 'error',
  Warning: 'warning',
  Log: 'log',
  Info: 'info',
  Debug: 'debug',
} as const;

const sgr = (code: number) => `\x1b[${code}m`;

/** Terminal colours and styles by the names that the build setting may use. */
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

/** Too chatty to be heard. */
const mutedTags = new Set([
  'AppLaunchManager',
  'APP_LAUNCH_MACHINE',
  'RERENDER TILE DETECTOR',
  'CloudConnectionManager',
]);

/**
 * Tagged console lines for development, mirrored to the debug server.
 *
 * `logger` follows what happens while you work: set `logger.isDevMode = true` in `src/app/start.tsx` and
 * open the browser's console. `log` and `warn` (log.ts) are for faults: warnings of a release reach the
 * crash reporter. `addTrace` (trace.ts) writes the course of connections for an administrator, who
 * switches it on in the app and reads it there.
 */
export class Logger {
  /** While this is off, nothing is printed or sent. */
  isDevMode = false;
  /** Mirror the lines to the debug server as well. */
  emitSocketFlag = true;

  log = this.operation(chosenColor);
  logGreen = this.operation(colors.FgGreen);
  logCyan = this.operation(colors.FgCyan);
  logWhite = this.operation(colors.FgWhite);
  /** Prints on the log output: on a handset the console's errors open the developer overlay. */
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
