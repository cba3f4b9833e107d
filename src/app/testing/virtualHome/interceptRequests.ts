import type { HttpAnswer, HttpRequest } from '#/platform/http';
import type { Answer } from '../../../../simulated-home/server/answer';
import { toHttp, type VirtualCloud } from './VirtualCloud';
import { passTimeUntil } from './virtualTime';

interface InterceptedRequest extends HttpRequest {
  /** The user whose phone sends the request. */
  user: string;
  /** Lets the cloud handle the request as usual. */
  proceed: () => Promise<HttpAnswer>;
  /** Creates another response, such as `{ status: 503 }`. */
  respond: (answer: Answer) => HttpAnswer;
}

/** Replaces the cloud's handling of requests. Returns a function that restores it. */
export function interceptRequests(
  cloud: VirtualCloud,
  handle: (request: InterceptedRequest) => Promise<HttpAnswer>,
): () => void {
  const { handleRequest } = cloud;
  let isActive = true;
  cloud.handleRequest = (user, request) => {
    const proceed = () => handleRequest.call(cloud, user, request);
    return isActive ? handle({ ...request, user, proceed, respond: toHttp }) : proceed();
  };
  return () => {
    isActive = false;
  };
}

/** The messages between a phone and the cloud that tests can hold on their way. */
const messages = {
  save: { isRequest: true, isIn: ({ method }: HttpRequest) => method !== 'GET' },
  'response to a save': { isRequest: false, isIn: ({ method }: HttpRequest) => method !== 'GET' },
  'response with the home': {
    isRequest: false,
    isIn: ({ method, url }: HttpRequest) => method === 'GET' && url.endsWith('/settings'),
  },
};
export type Message = keyof typeof messages;

/** A message that is on its way until the test lets it arrive. */
export interface HeldMessage {
  arrive(): Promise<void>;
}

/** Holds the next message of this kind. Resolves once the message is on its way. */
export async function holdNext(cloud: VirtualCloud, user: string, message: Message): Promise<HeldMessage> {
  const { isRequest, isIn } = messages[message];
  let state: 'expected' | 'sent' | 'held' | 'released' | 'arrived' = 'expected';
  let release = () => {};
  const hold = () =>
    new Promise<void>((resolve) => {
      state = 'held';
      release = resolve;
    });
  interceptRequests(cloud, async ({ proceed, ...request }) => {
    if (state !== 'expected' || request.user !== user || !isIn(request)) return proceed();
    state = 'sent';
    if (isRequest) await hold();
    const response = await proceed();
    if (!isRequest) await hold();
    state = 'arrived';
    return response;
  });
  await passTimeUntil(() => state === 'held', `${user}’s phone has exchanged a ${message}`);
  return {
    arrive() {
      release();
      return passTimeUntil(() => state === 'arrived', `the held ${message} of ${user}’s phone has arrived`);
    },
  };
}
