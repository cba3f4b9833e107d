import type { DownloadAnswer, HttpAnswer, HttpRequest } from '../../phone/calls';
import { callPhone, nextPhoneId, phoneEvents } from './phoneLink';

export type { DownloadAnswer, HttpAnswer, HttpRequest };

export interface RequestControl {
  signal?: AbortSignal;
}

export interface DownloadControl extends RequestControl {
  /** `total` is null while the server does not say how much will come. */
  onProgress?(received: number, total: number | null): void;
}

/**
 * Sends one request. Any answer, whatever its status, completes; without an answer it
 * fails with "Network Error", "timeout of N ms exceeded" or "canceled".
 */
export function sendHttp(request: HttpRequest, control: RequestControl = {}): Promise<HttpAnswer> {
  const id = nextPhoneId();
  return cancellable(id, control.signal, () => callPhone('httpRequest', id, request));
}

/**
 * Saves an answer in the documents folder. Only a complete 2xx answer takes the file's
 * place; every other outcome leaves what was there before.
 */
export async function downloadFile(
  request: HttpRequest,
  path: string,
  control: DownloadControl = {},
): Promise<DownloadAnswer> {
  const id = nextPhoneId();
  const stop = phoneEvents.downloadProgress.listen((of, received, total) => {
    if (of === id) control.onProgress?.(received, total);
  });
  try {
    return await cancellable(id, control.signal, () => callPhone('httpDownload', id, request, path));
  } finally {
    stop();
  }
}

async function cancellable<T>(
  id: number,
  signal: AbortSignal | undefined,
  start: () => Promise<T>,
): Promise<T> {
  if (signal?.aborted) throw new Error('canceled');
  const cancel = () => void callPhone('httpCancel', id).catch(() => {}); // a lost phone has ended it already
  signal?.addEventListener('abort', cancel);
  try {
    return await start();
  } finally {
    signal?.removeEventListener('abort', cancel);
  }
}
