import { existsSync, readFileSync } from 'node:fs';
import { mkdir, open, rename } from 'node:fs/promises';
import { dirname } from 'node:path';

/** How far back `valueBefore` can go. */
const HISTORY_MS = 60_000;

/**
 * Data that is stored in a JSON file, which only its owner can read. Each version is written to a new file, which then
 * replaces the old one. So a complete version is left if the power fails.
 */
export class DataFile<T> {
  value: T;
  #path: string;
  #dirty = false;
  #writing: Promise<void> | null = null;
  /** The latest versions, the newest last. */
  #versions: { at: number; text: string }[] = [];

  constructor(path: string, initial: () => T) {
    this.#path = path;
    this.#dirty = !existsSync(path);
    this.value = this.#dirty ? initial() : read<T>(path);
  }

  /** Await `saved` to be sure that the change is on disk. */
  change(edit: (value: T) => void): void {
    edit(this.value);
    this.#dirty = true;
  }

  /** Returns the data as it was on disk this many milliseconds ago, to simulate reads from an outdated copy. */
  valueBefore(milliseconds: number): T {
    const at = performance.now() - milliseconds;
    const version = this.#versions.findLast((entry) => entry.at <= at) ?? this.#versions[0];
    return version ? (JSON.parse(version.text) as T) : this.value;
  }

  /** Resolves once all changes made so far are on disk. */
  async saved(): Promise<void> {
    while (this.#dirty || this.#writing) {
      this.#writing ??= this.#write().finally(() => {
        this.#writing = null;
      });
      await this.#writing;
    }
  }

  async #write(): Promise<void> {
    this.#dirty = false;
    const text = JSON.stringify(this.value, null, 1);
    const temporaryPath = `${this.#path}.new`;
    try {
      await mkdir(dirname(this.#path), { recursive: true });
      const file = await open(temporaryPath, 'w', 0o600);
      try {
        await file.writeFile(text);
        await file.sync();
      } finally {
        await file.close();
      }
      await rename(temporaryPath, this.#path);
      this.#addVersion(text);
    } catch (error) {
      this.#dirty = true;
      throw error;
    }
  }

  #addVersion(text: string): void {
    const at = performance.now();
    const oldest = this.#versions.findLastIndex((entry) => entry.at <= at - HISTORY_MS);
    this.#versions = [...this.#versions.slice(Math.max(0, oldest)), { at, text }];
  }
}

function read<T>(path: string): T {
  try {
    return JSON.parse(readFileSync(path, 'utf8')) as T;
  } catch (error) {
    throw new Error(
      `Cannot read ${path}: ${(error as Error).message}. To start with new data, rename the file.`,
    );
  }
}
