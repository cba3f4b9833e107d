import { useCallback, useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { appActions, getIsAdmin } from './appSlice';
import { appAsyncStorage } from './appStorage';
import { logS } from './logging/log';

const STORAGE_KEY = 'tovra-admin';

/**
 * Returns whether the app shows its tools for administrators, and a function that changes this. The setting belongs to
 * the phone, and not to the user.
 */
export function useAdmin() {
  const dispatch = useDispatch();
  const isAdmin = useSelector(getIsAdmin);

  useEffect(() => {
    appAsyncStorage
      .getItem(STORAGE_KEY)
      .then((stored) => dispatch(appActions.setIsAdmin(JSON.parse(stored ?? 'false') === true)))
      .catch((error) => logS('useAdmin', error)); // the flag stays as it is
  }, [dispatch]);

  const setAdmin = useCallback(
    async (value: boolean) => {
      dispatch(appActions.setIsAdmin(value));
      await appAsyncStorage.setItem(STORAGE_KEY, String(value));
    },
    [dispatch],
  );
  return { isAdmin, setAdmin };
}
