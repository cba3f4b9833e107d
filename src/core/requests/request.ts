import { type HttpAnswer, type HttpRequest, type RequestControl, sendHttp } from '#/platform/http';
import { limitDepth } from '../limitDepth';
import { ageOf } from '../time';

const decoder = new TextDecoder();

export interface JsonRequest extends Omit<HttpRequest, 'body'>, RequestControl {
  /**
   * Sent as JSON, unless it consists of bytes. The content type is that of JSON, unless the headers specify another.
   */
  body?: unknown;
  /** The time from which the timeout counts. By default, the time of the call. */
  requestedAt?: number;
}

export interface JsonResponse<T = unknown> {
  status: number;
  headers: Record<string, string>;
  /** The parsed JSON, or the plain text if the response isn't JSON. Validate it with a schema before you use it. */
  data: T;
}

export class RequestFailure extends Error {
  override name = 'RequestFailure';
  constructor(
    message: string,
    readonly url: string,
    /** Undefined if there was no response at all. */
    readonly answer?: JsonResponse,
  ) {
    super(message);
  }
}

/** Throws a `RequestFailure` if there is no response, or one with a status outside 2xx. */
export async function requestJson<T = unknown>({
  body,
  signal,
  requestedAt,
  ...request
}: JsonRequest): Promise<JsonResponse<T>> {
  const headers = { ...request.headers };
  if (body !== undefined && !Object.keys(headers).some((name) => name.toLowerCase() === 'content-type')) {
    headers['Content-Type'] = 'application/json';
  }
  let raw: HttpAnswer;
  try {
    raw = await sendHttp(
      {
        ...request,
        timeout: getTimeLeft(request.timeout, requestedAt),
        headers,
        body: body instanceof Uint8Array ? body : JSON.stringify(body),
      },
      { signal },
    );
  } catch (error) {
    throw new RequestFailure(error instanceof Error ? error.message : String(error), request.url);
  }
  const answer = { status: raw.status, headers: raw.headers, data: parseBody(raw.body) as T };
  if (raw.status >= 200 && raw.status < 300) return answer;
  throw new RequestFailure(`Request failed with status code ${raw.status}`, request.url, answer);
}

/**
 * Returns how much of the timeout is left. Throws if it has expired, which happens if the phone was asleep. A change
 * that old must not be sent, because it could undo what others have changed in the meantime.
 */
function getTimeLeft(timeout: number | undefined, requestedAt: number | undefined): number | undefined {
  if (!timeout || requestedAt === undefined) return timeout;
  const left = timeout - ageOf(requestedAt);
  if (left <= 0) throw new Error(`timeout of ${timeout} ms exceeded`);
  return left;
}

function parseBody(body: Uint8Array): unknown {
  const text = decoder.decode(body);
  try {
    return limitDepth(JSON.parse(text));
  } catch {
    return text;
  }
}

/** Describes a failure for the log, without headers and bodies, which contain tokens and device keys. */
export function describeFailure(error: unknown): { message: string; status?: number; path?: string } {
  if (!(error instanceof RequestFailure))
    return { message: error instanceof Error ? error.message : String(error) };
  return { message: error.message, status: error.answer?.status, path: pathOf(error.url) };
}

function pathOf(url: string): string {
  return URL.canParse(url) ? new URL(url).pathname : '';
}
