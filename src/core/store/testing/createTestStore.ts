import {
  combineReducers,
  configureStore,
  type Middleware,
  type Reducer,
  type UnknownAction,
} from '@reduxjs/toolkit';
import createSagaMiddleware from 'redux-saga';
import { provideStore } from '../storeAccess';

export interface AnySlice {
  name: string;
  reducer: Reducer;
  middleware?: Middleware;
}

type StateOf<Slices extends readonly AnySlice[]> = {
  [Slice in Slices[number] as Slice['name']]: ReturnType<Slice['reducer']>;
};

/**
 * Creates a store with only these slices. The app's own `dispatch` and `getState` then use it, too. `onAction` is called
 * with every dispatched action.
 */
export function createTestStore<const Slices extends readonly AnySlice[]>(
  slices: Slices,
  onAction: (action: UnknownAction) => void = () => {},
) {
  const sagas = createSagaMiddleware();
  const reportActions: Middleware = () => (next) => (action) => {
    onAction(action as UnknownAction);
    return next(action);
  };
  const reducers = Object.fromEntries(slices.map(({ name, reducer }) => [name, reducer]));
  const store = configureStore({
    reducer: combineReducers(reducers) as unknown as Reducer<StateOf<Slices>>,
    // Keeps the checks, but not their warnings about time, which only show how busy the machine is.
    middleware: (defaults) =>
      defaults({
        immutableCheck: { warnAfter: Number.POSITIVE_INFINITY },
        serializableCheck: { warnAfter: Number.POSITIVE_INFINITY },
      }).concat(sagas, reportActions, ...slices.flatMap(({ middleware }) => middleware ?? [])),
  });
  provideStore(store as never);
  return { ...store, runSaga: sagas.run };
}
