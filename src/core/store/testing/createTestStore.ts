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
 * A store of these slices alone, which from now on is also the one of the code outside components.
 * `onAction` hears everything that is dispatched to it.
 */
export function createTestStore<const Slices extends readonly AnySlice[]>(
  slices: Slices,
  onAction: (action: UnknownAction) => void = () => {},
) {
  const sagas = createSagaMiddleware();
  const hear: Middleware = () => (next) => (action) => {
    onAction(action as UnknownAction);
    return next(action);
  };
  const reducers = Object.fromEntries(slices.map(({ name, reducer }) => [name, reducer]));
  const store = configureStore({
    reducer: combineReducers(reducers) as unknown as Reducer<StateOf<Slices>>,
    // The checks stay on; how long they take says only how busy the machine is.
    middleware: (defaults) =>
      defaults({
        immutableCheck: { warnAfter: Number.POSITIVE_INFINITY },
        serializableCheck: { warnAfter: Number.POSITIVE_INFINITY },
      }).concat(sagas, hear, ...slices.flatMap(({ middleware }) => middleware ?? [])),
  });
  provideStore(store as never);
  return { ...store, runSaga: sagas.run };
}
