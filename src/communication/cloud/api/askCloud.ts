import { getApiEndpoint } from '#/core/environment';
import { learnHomeTime } from '#/core/homeTime';
import { isRecord } from '#/core/isRecord';
import { type JsonAnswer, type JsonRequest, RequestFailure, requestJson } from '#/core/requests/request';
import { connectionTimes } from '../../connectionTimes';
import { createHeaders } from './requestHeaders';

interface CloudRequest extends Omit<JsonRequest, 'url'> {
  /** With its query. */
  path: string;
  /** The cloud answers some questions with a word, as it may answer any change. */
  asksForWord?: boolean;
  /** The answer has words of its own for what was refused, and whoever asks reads them. */
  readsRefusals?: boolean;
}

/**
 * A request to the cloud that is in force now. A gateway or a hotel's Wi-Fi may answer in its place, with a
 * page and the status of a success: the cloud has then said nothing. An error in JSON is one, whatever its status.
 */
export async function sendToCloud({
  path,
  asksForWord = false,
  readsRefusals = false,
  ...request
}: CloudRequest): Promise<JsonAnswer> {
  const askedAt = Date.now();
  const url = `${await getApiEndpoint()}${path}`;
  const answer = await requestJson({ askedAt, ...request, url });
  const { data } = answer;
  const mayBeWord = asksForWord || request.method !== 'GET';
  const isPage = typeof data === 'string' && (mayBeWord ? /[\s<]/.test(data) : data !== '');
  if (isPage) throw new RequestFailure('Somebody else than the cloud has answered', url);
  const status = (isRecord(data) && Number(data.statusCode)) || answer.status;
  if (status >= 400 || (!readsRefusals && isRefusal(data)))
    throw new RequestFailure('The cloud has answered with an error', url, { ...answer, status });
  // One that was kept on its way names the time at which it was written.
  if (!answer.headers.age) learnHomeTime(answer.headers.date, askedAt);
  return answer;
}

const isRefusal = (data: unknown): boolean =>
  isRecord(data) ? data.success === false || Boolean(data.error) : data === false;

export interface Question extends Pick<CloudRequest, 'body' | 'timeout' | 'asksForWord' | 'readsRefusals'> {
  /** A fresh one unless given. */
  requestId?: string;
}

/** Asks in the name of a user and answers the body. Nothing is retried. */
export async function askCloud(
  accountToken: string,
  method: 'GET' | 'POST' | 'PUT' | 'DELETE',
  path: string,
  { requestId, ...question }: Question = {},
): Promise<unknown> {
  const headers = createHeaders(accountToken, requestId);
  const request = { method, path, headers, timeout: connectionTimes.cloudRequest, ...question };
  return (await sendToCloud(request)).data;
}
