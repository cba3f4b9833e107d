import { mapEntries } from '#/core/mapEntries';
import type { HttpAnswer, HttpRequest } from '#/platform/http';
import type { SettingsDocument } from '../../../../simulated-home/cloud/cloudData';
import type { VirtualCloud } from './VirtualCloud';

interface InterceptedRequest extends HttpRequest {
  /** The user whose phone sends the request. */
  user: string;
  /** Lets the cloud handle the request as usual. */
  proceed: () => Promise<HttpAnswer>;
}

/** Replaces the cloud's handling of requests. Returns a function that restores it. */
export function interceptRequests(
  cloud: VirtualCloud,
  handle: (request: InterceptedRequest) => Promise<HttpAnswer>,
): () => void {
  const { answer } = cloud;
  cloud.answer = (user, request) =>
    handle({ ...request, user, proceed: () => answer.call(cloud, user, request) });
  return () => {
    cloud.answer = answer;
  };
}

/** Replaces the handling of requests that save automations or effects. They are saved separately from the settings. */
export const interceptSeparateSaves = (
  cloud: VirtualCloud,
  handle: (request: InterceptedRequest) => Promise<HttpAnswer>,
): (() => void) =>
  interceptRequests(cloud, (request) => {
    const isSeparateSave = request.method !== 'GET' && /automation-service|effects/.test(request.url);
    return isSeparateSave ? handle(request) : request.proceed();
  });

/** Changes the cloud's responses to GET requests for a path. Returns a function that restores them. */
export const changeResponses = (
  cloud: VirtualCloud,
  path: '/settings' | '/effects',
  change: (answer: never) => unknown,
): (() => void) =>
  interceptRequests(cloud, async ({ method, url, proceed }) => {
    const response = await proceed();
    if (method !== 'GET' || !url.endsWith(path)) return response;
    const changed = change(JSON.parse(new TextDecoder().decode(response.body as Uint8Array)) as never);
    return { ...response, body: new TextEncoder().encode(JSON.stringify(changed)) };
  });

export const createEmptyAnswer = (status: number): HttpAnswer => ({
  status,
  headers: {},
  body: new Uint8Array(),
});

/** Returns the settings with all their lists empty. */
export const withEmptyLists = (settings: SettingsDocument): Partial<SettingsDocument> =>
  mapEntries({ ...settings }, (part) => (Array.isArray(part) ? [] : part));
