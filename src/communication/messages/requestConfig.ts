export const HttpMethod = { GET: 'GET', POST: 'POST' } as const;
export type HttpMethod = (typeof HttpMethod)[keyof typeof HttpMethod];

/** A request to one of a device's own REST paths. `path` is relative to "/api/v1/". */
export interface RequestConfig {
  path: string;
  method: HttpMethod;
}

export const systemInfoRequest: RequestConfig = { path: 'system/info', method: HttpMethod.GET };
