import { type ActionCreator, bindActionCreators, type UnknownAction } from '@reduxjs/toolkit';
import { useMemo } from 'react';
import { useDispatch } from 'react-redux';

// biome-ignore lint/suspicious/noExplicitAny: creators of every kind of action are bound
type Creator = ActionCreator<any>;

/**
 * Returns functions that create and dispatch actions. They stay the same for the component's life, so action creators
 * that are passed in later renders are ignored.
 */
export function useActions<const Creators extends Creator | readonly Creator[] | Record<string, Creator>>(
  creators: Creators,
): { -readonly [K in keyof Creators]: Creators[K] } & (Creators extends Creator ? Creators : unknown) {
  const dispatch = useDispatch();
  return useMemo(() => {
    const bind =
      (creator: Creator) =>
      (...args: unknown[]) =>
        dispatch(creator(...args) as UnknownAction);
    if (typeof creators === 'function') return bind(creators);
    if (Array.isArray(creators)) return creators.map(bind);
    return bindActionCreators(creators as Record<string, Creator>, dispatch);
  }, [dispatch]) as never;
}
