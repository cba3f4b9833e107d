import type { ReactNode } from 'react';
import { Keyboard } from 'react-native';

export interface ScreenBehavior {
  /** "standart" is a plain column; "default" also takes taps on the screen. Neither scrolls. */
  type: 'scroll' | 'input' | 'default' | 'standart';
  refreshControl?: { refreshing: boolean; onRefresh(): void };
  onScreenTap?(): void;
  /** Stays below the scrolling content of a tab's screen. */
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
