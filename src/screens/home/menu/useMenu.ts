import { createContext, useContext } from 'react';

export interface Menu {
  /** Opens the menu with everything that can be created from the screen with this route name. */
  show(routeName: string): void;
  hide(): void;
}

export const MenuContext = createContext<Menu>({ show: () => {}, hide: () => {} });

export const useMenu = (): Menu => useContext(MenuContext);
