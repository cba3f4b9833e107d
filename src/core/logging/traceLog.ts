import { create } from 'zustand';
import { documents } from '#/platform/documents';
import { shareFile } from '#/platform/share';
import { logger } from './logger';
import { onTrace, type Trace } from './trace';
import { createTraceCipher } from './traceCipher';

export interface TraceRecord extends Trace {
  tag: string;
  /** ISO 8601 in UTC. */
  ts: string;
}

interface TraceStore {
  /** Oldest first. */
  traces: readonly TraceRecord[];
  isTraceEnabled: boolean;
}

export const useTraceStore = create<TraceStore>()(() => ({ traces: [], isTraceEnabled: false }));

/** Contains one encrypted record per line. */
const TRACE_FILE = 'trace.txt';
const SHARED_FILE = 'trace_shared.txt';
const STATE_FILE = 'traceState.json';

const cipher = createTraceCipher();

const lineOf = (record: TraceRecord): string | null =>
  cipher && `${cipher.encrypt(JSON.stringify(record))}\n`;

const report = (what: string) => (error: unknown) => logger.error('Trace_Manager', what, error);

function addRecord(tag: string, trace: Trace): void {
  if (!useTraceStore.getState().isTraceEnabled) return;
  const record: TraceRecord = { tag, ts: new Date().toISOString(), ...trace };
  useTraceStore.setState(({ traces }) => ({ traces: [...traces, record] }));
  try {
    const line = lineOf(record);
    // Not awaited, since the phone writes in the order of the calls anyway.
    if (line) documents.append(TRACE_FILE, line).catch(report('Error appending trace to file:'));
  } catch (error) {
    report('Error adding trace:')(error);
  }
}

/** Returns the content of a file. If the file doesn't exist yet, it is created with `beginning`. */
async function readOrBegin(file: string, beginning: string): Promise<string> {
  if (await documents.exists(file)) return documents.readText(file);
  await documents.write(file, beginning).catch(report(`Error writing to file at ${file}:`));
  return beginning;
}

/** Returns all records of earlier runs, or none if one of them can't be read, since a trace with gaps is misleading. */
async function readRecords(): Promise<TraceRecord[]> {
  if (!cipher) return [];
  try {
    const lines = (await readOrBegin(TRACE_FILE, '')).split('\n').filter((line) => line.trim());
    return lines.map((line) => JSON.parse(cipher.decrypt(line)));
  } catch (error) {
    report('Error reading traces line by line:')(error);
    return [];
  }
}

const readSwitch = async (): Promise<boolean> => (await readOrBegin(STATE_FILE, 'false')).trim() === 'true';

/** Manages the encrypted trace for support. None of these functions throws. */
export const traceManager = {
  /** Restores the records of earlier runs, and whether tracing is switched on. Until then, nothing is traced. */
  async setup(): Promise<void> {
    onTrace(addRecord);
    try {
      const traces = await readRecords();
      useTraceStore.setState({ traces, isTraceEnabled: await readSwitch() });
    } catch (error) {
      report('Error during setup:')(error);
    }
  },

  toggleTraceState(): void {
    const isTraceEnabled = !useTraceStore.getState().isTraceEnabled;
    useTraceStore.setState({ isTraceEnabled });
    documents.write(STATE_FILE, String(isTraceEnabled)).catch(report('Error writing the switch:'));
  },

  async shareLog(): Promise<void> {
    try {
      if (!cipher) throw new Error('This build has no key for traces');
      await documents.write(SHARED_FILE, cipher.encrypt(JSON.stringify(useTraceStore.getState().traces)));
      await shareFile({
        path: SHARED_FILE,
        type: 'application/json',
        title: 'Share Encrypted Logs',
        message: 'Here are the encrypted logs. Use the provided key to decrypt.',
      });
    } catch (error) {
      report('Error sharing encrypted log file:')(error);
    }
  },

  /** Empties the list on the screen. The stored trace is shown again after the next start. */
  cleanLogMonitor(): void {
    useTraceStore.setState({ traces: [] });
  },

  /** Deletes all records, and adds one that says so. */
  async deleteAllLogs(): Promise<void> {
    try {
      const marker = {
        tag: 'DELETE_TRACES',
        title: 'ALL TRACES ARE DELETED',
        data: {},
        ts: new Date().toISOString(),
      };
      await documents.write(TRACE_FILE, lineOf(marker) ?? '');
      useTraceStore.setState({ traces: [] });
    } catch (error) {
      report('Error deleting all logs:')(error);
    }
  },
};
