import { existsSync, readFileSync } from 'node:fs';
import { mkdir, open, rename } from 'node:fs/promises';
import { dirname } from 'node:path';

/** So long ago may be asked for. */
const REMEMBERED_MS = 60_000;

/**
 * Data that outlives the program: one JSON file, readable by its owner only. A new version is
 * written beside the old one and takes its name once it is complete, so whatever moment the
 * power fails in, a whole version remains.
 */
export class DataFile<T> {
  value: T;
  #path: string;
  #dirty = false;
  #writing: Promise<void> | null = null;
  /** What was written, the latest last, with the time. */
  #versions: { at: number; text: string }[] = [];

  constructor(path: string, initial: () => T) {
    this.#path = path;
    this.#dirty = !existsSync(path);
    this.value = this.#dirty ? initial() : read<T>(path);
  }

  /** Changes the data; `saved` tells when the change lies on the disk. */
  change(edit: (value: T) => void): void {
    edit(this.value);
    this.#dirty = true;
  }

  /** How it lay on the disk so many milliseconds ago, for those who read from a copy that is behind. */
  before(milliseconds: number): T {
    const at = performance.now() - milliseconds;
    const version = this.#versions.findLast((one) => one.at <= at) ?? this.#versions[0];
    return version ? (JSON.parse(version.text) as T) : this.value;
  }

  /** Resolves once every change made so far lies on the disk. */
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
    const fresh = `${this.#path}.new`;
    try {
      await mkdir(dirname(this.#path), { recursive: true });
      const file = await open(fresh, 'w', 0o600);
      try {
        await file.writeFile(text);
        await file.sync();
      } finally {
        await file.close();
      }
      await rename(fresh, this.#path);
      this.#remember(text);
    } catch (error) {
      this.#dirty = true;
      throw error;
    }
  }

  #remember(text: string): void {
    const at = performance.now();
    const oldest = this.#versions.findLastIndex((one) => one.at <= at - REMEMBERED_MS);
    this.#versions = [...this.#versions.slice(Math.max(0, oldest)), { at, text }];
  }
}

function read<T>(path: string): T {
  try {
    return JSON.parse(readFileSync(path, 'utf8')) as T;
  } catch (error) {
    throw new Error(`${path} cannot be read (${(error as Error).message}). Move it away to start afresh.`);
  }
}
