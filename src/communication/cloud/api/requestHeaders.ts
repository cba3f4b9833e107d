type Headers = Record<string, string>;

/** Every request has a unique id, by which it can be found in the cloud's log. */
export const createRequestId = (requestId?: string): Headers => ({
  'X-Request-Id': requestId || crypto.randomUUID(),
});

export const createAnonymousHeaders = (language?: string): Headers => ({
  Accept: 'application/json',
  'Content-Type': 'application/json',
  ...createRequestId(),
  ...(language && { 'Accept-Language': language }),
});

export const createHeaders = (accountToken: string, requestId?: string): Headers => ({
  Accept: 'application/json',
  'Content-Type': 'application/json',
  Authorization: `Bearer ${accountToken}`,
  ...createRequestId(requestId),
});
