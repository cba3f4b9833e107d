/*
 * Hands the functions for local requests to components through a React context. Below the
 * provider, `useLocalRestApi` returns the real functions; elsewhere it returns the context's
 * default, whose calls resolve to empty objects.
 */
import { createContext, type PropsWithChildren, useContext } from 'react';
import type { LocalRestApi } from '../clients/localRestApi';
import { localRestApi } from './localRestServices';

/** An API that sends no requests. All its calls resolve at once. */
const inactiveApi = Object.fromEntries(
  Object.keys(localRestApi).map((name) => [name, async () => ({})]),
) as unknown as LocalRestApi;

const LocalRestApiContext = createContext(inactiveApi);

export const LocalRestApiProvider = ({ children }: PropsWithChildren) => (
  <LocalRestApiContext value={localRestApi}>{children}</LocalRestApiContext>
);

export const useLocalRestApi = (): LocalRestApi => useContext(LocalRestApiContext);
