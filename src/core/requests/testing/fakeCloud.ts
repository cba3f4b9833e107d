import { vi } from 'vitest';
import type { DownloadResult, HttpAnswer, HttpRequest } from '#/platform/http';

export interface FakeResponse {
  /** By default, 200. */
  status?: number;
  headers?: Record<string, string>;
  /** Sent as it is if it is a text, otherwise as JSON. */
  body?: unknown;
}

/**
 * Receives the app's HTTP requests in place of the cloud. A test that uses it has to replace the phone's HTTP client:
 *
 *     vi.mock('#/platform/http', () => import('#/core/requests/testing/fakeCloud'));
 */
export const fakeCloud = {
  requests: [] as HttpRequest[],
  /** Returns the response to a request: by default, an empty object. Rejects if there is no response. */
  respond: vi.fn(async (_request: HttpRequest): Promise<FakeResponse> => ({ body: {} })),
  /** The URLs of the files that were downloaded to the phone, by path. */
  downloads: {} as Record<string, string>,
  /** Forgets all requests, and responds by default again. */
  reset() {
    fakeCloud.requests.length = 0;
    fakeCloud.respond.mockReset();
    fakeCloud.downloads = {};
  },
};

export async function sendHttp(request: HttpRequest): Promise<HttpAnswer> {
  fakeCloud.requests.push(request);
  const { status = 200, headers = {}, body } = await fakeCloud.respond(request);
  const text = typeof body === 'string' ? body : (JSON.stringify(body) ?? '');
  return { status, headers, body: new TextEncoder().encode(text) };
}

export async function downloadFile(request: HttpRequest, path: string): Promise<DownloadResult> {
  const { status, body } = await sendHttp(request);
  if (status === 200) fakeCloud.downloads[path] = request.url;
  return { status, bytes: body.length };
}
