export interface JournalEntry {
  /** In milliseconds since the epoch. */
  at: number;
  /** The kind of connection: "http", "socket", "tcp", "udp", "cloud" … */
  via: string;
  /** The method and path of a request, or the name of an event or message. */
  what: string;
  headers?: Record<string, unknown>;
  body?: unknown;
}

const MAX_ENTRIES = 5000;

/** Everything that a device or the cloud has received, in order. It is only kept in memory. */
export class Journal {
  #entries: JournalEntry[] = [];
  #waiting = new Set<() => void>();

  add(entry: Omit<JournalEntry, 'at'>): void {
    this.#entries.push({ at: Date.now(), ...entry });
    if (this.#entries.length > MAX_ENTRIES) this.#entries.shift();
    for (const check of [...this.#waiting]) check();
  }

  list(what?: string): JournalEntry[] {
    return this.#entries.filter((entry) => what === undefined || entry.what === what);
  }

  clear(): void {
    this.#entries = [];
  }

  /** Resolves to the first matching entry, once there is one. Rejects after the timeout. */
  waitFor(matches: (entry: JournalEntry) => boolean, timeout = 15_000): Promise<JournalEntry> {
    return new Promise((resolve, reject) => {
      const check = () => {
        const found = this.#entries.find(matches);
        if (!found) return;
        finish();
        resolve(found);
      };
      const timer = setTimeout(() => {
        finish();
        const seen = this.#entries.map(({ what }) => what).join(', ') || 'nothing';
        reject(new Error(`Not received within ${timeout} ms. Received: ${seen}`));
      }, timeout);
      const finish = () => {
        clearTimeout(timer);
        this.#waiting.delete(check);
      };
      this.#waiting.add(check);
      check();
    });
  }
}
