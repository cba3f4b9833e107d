import type { ReactNode } from 'react';
import { Keyboard } from 'react-native';

export interface ScreenBehavior {
  /** "standart" is a plain column, and "default" also reacts to taps on the screen. Neither of them scrolls. */
  type: 'scroll' | 'input' | 'default' | 'standart';
  refreshControl?: { refreshing: boolean; onRefresh(): void };
  onScreenTap?(): void;
  /** Stays visible below the scrolling content. */
  bottomElement?: ReactNode;
}

const dismissKeyboard = () => Keyboard.dismiss();

export const preDefinedScreenBehaviorCombinations = {
  inputOnly: { type: 'input' },
  inputWithKeyboardDismiss: { type: 'input', onScreenTap: dismissKeyboard },
  scroll: { type: 'scroll' },
  default: { type: 'default' },
  defaultWithKeyboardDismiss: { type: 'default', onScreenTap: dismissKeyboard },
} as const satisfies Record<string, ScreenBehavior>;
