import { type BaseQueryFn, createApi } from '@reduxjs/toolkit/query/react';
import { getAccountToken } from '../account/accountSlice';
import { getApiEndpoint } from '../environment';
import type { StoreState } from '../store/storeAccess';
import { describeFailure, requestJson } from './request';

/** The filter loyalty programme of the account, as the cloud counts it. */
export interface FilterUsage {
  count?: number | null;
  target?: number | null;
  /** From when the reward can be redeemed. */
  maturityDate?: string | number;
  /** "Eligible" once the reward can be redeemed. */
  status?: string;
}

type QueryFailure = ReturnType<typeof describeFailure>;

/** Asks the cloud of the moment, in the name of the user who is logged in now. */
const askCloud: BaseQueryFn<string, unknown, QueryFailure> = async (path, { getState, signal }) => {
  const token = getAccountToken(getState() as StoreState);
  const headers: Record<string, string> = { 'Content-Type': 'application/json' };
  if (token) headers.Authorization = `Bearer ${token}`;
  try {
    const url = `${await getApiEndpoint()}${path}`;
    return { data: (await requestJson({ method: 'GET', url, headers, signal })).data };
  } catch (error) {
    return { error: describeFailure(error) };
  }
};

/** Answers of the cloud that every screen shares. */
export const cloudQueries = createApi({
  reducerPath: 'cloudQueries',
  baseQuery: askCloud,
  endpoints: (build) => ({
    getFilterUsage: build.query<FilterUsage, void>({ query: () => '/qr-code-devices/filter-usage' }),
  }),
});

export const { useGetFilterUsageQuery } = cloudQueries;
