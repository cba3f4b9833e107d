import { createContext, useContext } from 'react';

export interface Menu {
  /** Opens the menu with what can be created from the screen of this name. */
  show(routeName: string): void;
  hide(): void;
}

export const MenuContext = createContext<Menu>({ show: () => {}, hide: () => {} });

export const useMenu = (): Menu => useContext(MenuContext);
