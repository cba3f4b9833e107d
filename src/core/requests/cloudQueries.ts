import { type BaseQueryFn, createApi } from '@reduxjs/toolkit/query/react';
import { z } from 'zod';
import { getAccountToken } from '../account/accountSlice';
import { getApiEndpoint } from '../environment';
import type { StoreState } from '../store/storeAccess';
import { describeFailure, requestJson } from './request';

const isDate = (value: string | number) => !Number.isNaN(new Date(value).getTime());

/** The account's progress in the filter loyalty programme. Invalid values are treated as missing. */
const filterUsageSchema = z.looseObject({
  count: z.number().optional().catch(undefined),
  target: z.number().optional().catch(undefined),
  /** The date from which the reward can be redeemed. */
  maturityDate: z.union([z.string(), z.number()]).refine(isDate).optional().catch(undefined),
  /** "Eligible" once the reward can be redeemed. */
  status: z.string().optional().catch(undefined),
});
type FilterUsage = z.infer<typeof filterUsageSchema>;

type QueryFailure = ReturnType<typeof describeFailure>;

const queryCloud: BaseQueryFn<string, unknown, QueryFailure> = async (path, { getState, signal }) => {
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

/** Responses from the cloud, in a cache that all screens share. */
export const cloudQueries = createApi({
  reducerPath: 'cloudQueries',
  baseQuery: queryCloud,
  endpoints: (build) => ({
    getFilterUsage: build.query<FilterUsage, void>({
      query: () => '/qr-code-devices/filter-usage',
      transformResponse: (answer) => filterUsageSchema.catch({}).parse(answer),
    }),
  }),
});

export const { useGetFilterUsageQuery } = cloudQueries;
