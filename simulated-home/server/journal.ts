export interface JournalEntry {
  /** Milliseconds since the epoch. */
  at: number;
  /** How it came: "http", "socket", "tcp", "udp", "cloud" … */
  via: string;
  /** What came, in a word: a method and path, an event's or message's name. */
  what: string;
  headers?: Record<string, unknown>;
  body?: unknown;
}

const MOST_ENTRIES = 5000;

/** What a device or the cloud received, in order; held in memory only. */
export class Journal {
  #entries: JournalEntry[] = [];
  #waiting = new Set<() => void>();

  add(entry: Omit<JournalEntry, 'at'>): void {
    this.#entries.push({ at: Date.now(), ...entry });
    if (this.#entries.length > MOST_ENTRIES) this.#entries.shift();
    for (const look of [...this.#waiting]) look();
  }

  /** All entries, or those whose `what` is the given text. */
  list(what?: string): JournalEntry[] {
    return this.#entries.filter((entry) => what === undefined || entry.what === what);
  }

  clear(): void {
    this.#entries = [];
  }

  /** The first entry that fits, now or as soon as it arrives. */
  waitFor(fits: (entry: JournalEntry) => boolean, timeout = 15_000): Promise<JournalEntry> {
    return new Promise((resolve, reject) => {
      const look = () => {
        const found = this.#entries.find(fits);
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
        this.#waiting.delete(look);
      };
      this.#waiting.add(look);
      look();
    });
  }
}
