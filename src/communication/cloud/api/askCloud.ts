import { getApiEndpoint } from '#/core/environment';
import { type JsonAnswer, type JsonRequest, requestJson } from '#/core/requests/request';
import { connectionTimes } from '../../connectionTimes';
import { createHeaders } from './requestHeaders';

/** A request to the cloud that is in force now, path and query included in `path`. */
export async function sendToCloud({
  path,
  ...request
}: Omit<JsonRequest, 'url'> & { path: string }): Promise<JsonAnswer> {
  const askedAt = Date.now();
  return requestJson({ askedAt, ...request, url: `${await getApiEndpoint()}${path}` });
}

interface Question {
  body?: unknown;
  timeout?: number;
  /** A fresh one unless given. */
  requestId?: string;
}

/** Asks in the name of a user and answers the body. Nothing is retried. */
export async function askCloud(
  accountToken: string,
  method: 'GET' | 'POST' | 'PUT' | 'DELETE',
  path: string,
  { body, timeout = connectionTimes.cloudRequest, requestId }: Question = {},
): Promise<unknown> {
  const headers = createHeaders(accountToken, requestId);
  return (await sendToCloud({ method, path, headers, body, timeout })).data;
}
