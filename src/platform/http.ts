import type { DownloadResult, HttpAnswer, HttpRequest } from '../../phone/calls';
import { callPhone, nextPhoneId, phoneEvents } from './phoneLink';

export type { DownloadResult, HttpAnswer, HttpRequest };

export interface RequestControl {
  signal?: AbortSignal;
}

export interface DownloadControl extends RequestControl {
  /** `total` is null if the server doesn't report the size. */
  onProgress?(received: number, total: number | null): void;
}

/**
 * Sends one request, and resolves with any response, whatever its status. Without a response, it throws
 * "Network Error", "timeout of N ms exceeded" or "canceled".
 */
export function sendHttp(request: HttpRequest, control: RequestControl = {}): Promise<HttpAnswer> {
  const id = nextPhoneId();
  return cancellable(id, control.signal, () => callPhone('httpRequest', id, request));
}

/** Downloads a file to the documents folder. Only a complete 2xx response replaces the old file. */
export async function downloadFile(
  request: HttpRequest,
  path: string,
  control: DownloadControl = {},
): Promise<DownloadResult> {
  const id = nextPhoneId();
  const stop = phoneEvents.downloadProgress.listen((requestId, received, total) => {
    if (requestId === id) control.onProgress?.(received, total);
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
  const cancel = () => void callPhone('httpCancel', id).catch(() => {}); // a lost phone has already ended the request
  signal?.addEventListener('abort', cancel);
  try {
    return await start();
  } finally {
    signal?.removeEventListener('abort', cancel);
  }
}
