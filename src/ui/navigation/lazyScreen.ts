import type { ComponentType } from 'react';
import type { RouteName } from '#/core/navigation/navigation';

// biome-ignore lint/suspicious/noExplicitAny: each screen takes the parameters of its own route
type AnyComponent = ComponentType<any>;
type NamesOfComponents<Module> = {
  [Name in keyof Module]: Module[Name] extends AnyComponent ? Name : never;
}[keyof Module];

/** A screen, or a part of a screen, whose code is loaded after the app has started. */
export interface LazyScreen {
  /** Missing until the code has loaded. */
  component?: AnyComponent;
  load(): Promise<AnyComponent>;
}

/** The screens of one navigator by route name, in the order in which they are registered. */
export type Screens = { readonly [Name in RouteName]?: LazyScreen };

/** All lazy screens so far. Loading the code of one may add others. */
export const lazyScreens: LazyScreen[] = [];

/** Creates a screen that loads its code on demand: `lazyScreen(() => import('./RoomsScreen'), 'RoomsScreen')`. */
export function lazyScreen<Module>(
  fetchModule: () => Promise<Module>,
  name: NamesOfComponents<Module>,
): LazyScreen {
  let loading: Promise<AnyComponent> | undefined;
  const screen: LazyScreen = {
    load() {
      loading ??= fetchModule().then(
        (module) => {
          screen.component = module[name] as AnyComponent;
          return screen.component;
        },
        (error) => {
          loading = undefined; // the next use retries
          throw error;
        },
      );
      return loading;
    },
  };
  lazyScreens.push(screen);
  return screen;
}

/** Wraps a screen whose code is loaded when the app starts, so that it can be used like a lazy one. */
export const readyScreen = (component: AnyComponent): LazyScreen => ({
  component,
  load: async () => component,
});
