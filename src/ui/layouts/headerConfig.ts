import type { ReactNode } from 'react';

/** An icon of the header; without a `pressHandler` it goes back. */
export interface StandardHeaderElement {
  type: 'standard';
  iconName: 'arrow' | 'delete' | 'close' | 'settings';
  pressHandler?(): void;
}

export interface CustomHeaderElement {
  type: 'custom';
  component: ReactNode;
}

export type HeaderElement = StandardHeaderElement | CustomHeaderElement;

export type HeaderConfig =
  | { variant: 'blankHeader' }
  | { variant: 'leftElementOnly' | 'rightElementOnly'; element: HeaderElement }
  | { variant: 'leftAndRightElement'; elements: { left: HeaderElement; right: HeaderElement } };

const standard = (iconName: StandardHeaderElement['iconName']): StandardHeaderElement => ({
  type: 'standard',
  iconName,
});

export const preDefinedHeaderCombinations = {
  standardClose: standard('close'),
  standardArrow: standard('arrow'),
  standardSettings: standard('settings'),
};

/** Nothing but the way back. */
export const backHeader: HeaderConfig = { variant: 'leftElementOnly', element: standard('arrow') };

/** Nothing but the way out. */
export const closeHeader: HeaderConfig = { variant: 'rightElementOnly', element: standard('close') };

/** The way back or out at the left and, at the right, what the screen is there to do. */
export const actionHeader = (way: 'arrow' | 'close', action: ReactNode): HeaderConfig => ({
  variant: 'leftAndRightElement',
  elements: { left: standard(way), right: { type: 'custom', component: action } },
});
