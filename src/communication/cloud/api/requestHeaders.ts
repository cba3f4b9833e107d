type Headers = Record<string, string>;

/** Every request carries an id of its own, by which the cloud's log finds it. */
export const createRequestId = (requestId?: string): Headers => ({
  'X-Request-Id': requestId || crypto.randomUUID(),
});

/** For what the cloud tells everybody. */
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
