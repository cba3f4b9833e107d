import { logS, warnS } from '#/core/logging/log';
import type { VoiceShortcuts } from '#/platform/voiceShortcuts';
import { readShortcutInfo } from './readShortcutInfo';
import { type RunnerContext, runShortcut } from './runShortcut';
import { TAG } from './shortcutPlugins';

/**
 * How long a repeated shortcut is ignored. The service may report a shortcut twice: as the one that started the app,
 * and as an event.
 */
const REPEAT_MS = 100;

export class SiriEventHandler {
  readonly #service: VoiceShortcuts;
  readonly #context: RunnerContext;
  #latest = { at: 0, text: '' };

  constructor(service: VoiceShortcuts, context: RunnerContext) {
    this.#service = service;
    this.#context = context;
  }

  /** Runs the shortcut that has started the app, and all later ones. Returns a function that stops this. */
  start(): () => void {
    const end = this.#service.onShortcut((userInfo) => this.handleEvent(userInfo));
    this.#service.getInitialShortcut().then(
      (shortcut) => shortcut?.userInfo && this.handleEvent(shortcut.userInfo),
      (error) => warnS(TAG, 'The shortcut that started the app could not be read', error),
    );
    return end;
  }

  handleEvent(userInfo: unknown): void {
    const latest = { at: Date.now(), text: JSON.stringify(userInfo) };
    if (latest.at - this.#latest.at < REPEAT_MS && latest.text === this.#latest.text) return;
    this.#latest = latest;
    const info = readShortcutInfo(userInfo);
    if (!info) logS(TAG, 'Ignored an invalid shortcut');
    else runShortcut(info, this.#context).catch((error) => warnS(TAG, 'A shortcut failed', error));
  }
}
