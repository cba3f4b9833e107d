import { getApiEndpoint } from '#/core/environment';
import { type JsonAnswer, type JsonRequest, RequestFailure, requestJson } from '#/core/requests/request';
import { connectionTimes } from '../../connectionTimes';
import { createHeaders } from './requestHeaders';

interface CloudRequest extends Omit<JsonRequest, 'url'> {
  /** With its query. */
  path: string;
  /** The cloud answers some with a word, all others with a record, a list or nothing. */
  asksForWord?: boolean;
}

/**
 * A request to the cloud that is in force now. A gateway or a hotel's Wi-Fi may answer in its place, with a
 * page and the status of a success: the cloud has then said nothing.
 */
export async function sendToCloud({
  path,
  asksForWord = false,
  ...request
}: CloudRequest): Promise<JsonAnswer> {
  const askedAt = Date.now();
  const url = `${await getApiEndpoint()}${path}`;
  const answer = await requestJson({ askedAt, ...request, url });
  const { data } = answer;
  const isPage = typeof data === 'string' && (asksForWord ? /[\s<]/.test(data) : data !== '');
  if (isPage) throw new RequestFailure('Somebody else than the cloud has answered', url);
  return answer;
}

interface Question extends Pick<CloudRequest, 'body' | 'timeout' | 'asksForWord'> {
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
