import { RequestFailure } from '../request';

/** Creates the error with which a request fails if the cloud responds with this status and data. */
export const createRefusal = (status: number, data: unknown = {}): RequestFailure =>
  new RequestFailure(`Request failed with status code ${status}`, 'http://cloud/x', {
    status,
    headers: {},
    data,
  });
