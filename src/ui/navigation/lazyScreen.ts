import type { ComponentType } from 'react';
import type { RouteName } from '#/core/navigation/navigation';

// biome-ignore lint/suspicious/noExplicitAny: each screen takes the parameters of its own route
type AnyComponent = ComponentType<any>;
type NamesOfComponents<Module> = {
  [Name in keyof Module]: Module[Name] extends AnyComponent ? Name : never;
}[keyof Module];

/** A screen, or a piece of one, whose code is fetched apart from the app's start. */
export interface LazyScreen {
  /** Absent until the code is there. */
  component?: AnyComponent;
  load(): Promise<AnyComponent>;
}

/** The screens of one navigator, by route name and in the order in which it registers them. */
export type Screens = { readonly [Name in RouteName]?: LazyScreen };

/** All that `lazyScreen` has made so far: the code of one may bring others with it. */
export const lazyScreens: LazyScreen[] = [];

/** `lazyScreen(() => import('./RoomsScreen'), 'RoomsScreen')` */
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
          loading = undefined; // the next use tries again
          throw error;
        },
      );
      return loading;
    },
  };
  lazyScreens.push(screen);
  return screen;
}

/** A screen that the app starts with: its code comes with the start. */
export const readyScreen = (component: AnyComponent): LazyScreen => ({
  component,
  load: async () => component,
});
