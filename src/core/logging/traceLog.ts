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

/** What the app did while tracing was on, for the log screen. */
export const useTraceStore = create<TraceStore>()(() => ({ traces: [], isTraceEnabled: false }));

/** One encrypted record a line. */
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
    // The phone writes in the order in which it is asked.
    if (line) documents.append(TRACE_FILE, line).catch(report('Error appending trace to file:'));
  } catch (error) {
    report('Error adding trace:')(error);
  }
}

/** What the last run has left in a file, which the first one begins. */
async function readOrBegin(file: string, beginning: string): Promise<string> {
  if (await documents.exists(file)) return documents.readText(file);
  await documents.write(file, beginning).catch(report(`Error writing to file at ${file}:`));
  return beginning;
}

/** All records of earlier runs, or none: what is missing from a trace misleads whoever reads it. */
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

/** The encrypted trace for support. Nothing here fails towards its caller. */
export const traceManager = {
  /** Brings back the records and the switch of the last run; until then nothing is traced. */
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

  /** Empties the list on screen; the stored trace is back after the next start. */
  cleanLogMonitor(): void {
    useTraceStore.setState({ traces: [] });
  },

  /** Leaves one record, which says that the others were deleted. */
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
