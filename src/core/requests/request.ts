import { type HttpAnswer, type HttpRequest, type RequestControl, sendHttp } from '#/platform/http';
import { limitDepth } from '../limitDepth';
import { ageOf } from '../time';

const decoder = new TextDecoder();

export interface JsonRequest extends Omit<HttpRequest, 'body'>, RequestControl {
  /** Sent as JSON, bytes as they are; the content type is JSON's unless the headers name another. */
  body?: unknown;
  /** From when on its time counts, if not from now. */
  askedAt?: number;
}

export interface JsonAnswer<T = unknown> {
  status: number;
  headers: Record<string, string>;
  /** The parsed JSON, or the plain text when the answer is none; unknown until a schema has read it. */
  data: T;
}

/** A request that got no answer, or one outside 2xx. */
export class RequestFailure extends Error {
  override name = 'RequestFailure';
  constructor(
    message: string,
    readonly url: string,
    /** Absent when no answer came at all. */
    readonly answer?: JsonAnswer,
  ) {
    super(message);
  }
}

/** Sends a request and reads the JSON answer; any status outside 2xx fails with a `RequestFailure`. */
export async function requestJson<T = unknown>({
  body,
  signal,
  askedAt,
  ...request
}: JsonRequest): Promise<JsonAnswer<T>> {
  const headers = { ...request.headers };
  if (body !== undefined && !Object.keys(headers).some((name) => name.toLowerCase() === 'content-type')) {
    headers['Content-Type'] = 'application/json';
  }
  let raw: HttpAnswer;
  try {
    raw = await sendHttp(
      {
        ...request,
        timeout: getTimeLeft(request.timeout, askedAt),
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

/** The phone may have slept since: what was wished so long ago could undo what others have done meanwhile. */
function getTimeLeft(timeout: number | undefined, askedAt: number | undefined): number | undefined {
  if (!timeout || askedAt === undefined) return timeout;
  const left = timeout - ageOf(askedAt);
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

/** All that a log may know of a failure: never headers or bodies, which carry tokens and device keys. */
export function describeFailure(error: unknown): { message: string; status?: number; path?: string } {
  if (!(error instanceof RequestFailure))
    return { message: error instanceof Error ? error.message : String(error) };
  return { message: error.message, status: error.answer?.status, path: pathOf(error.url) };
}

function pathOf(url: string): string {
  return URL.canParse(url) ? new URL(url).pathname : '';
}
