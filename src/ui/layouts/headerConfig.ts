/*
 * Describes the content of a screen's header as plain data, which `useHeader` turns into elements.
 * The `variant` decides which slots a config has to fill, so a blank header takes no element.
 */
import type { ReactNode } from 'react';

/** An icon in the header. Without a `pressHandler`, it navigates back. */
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

/**
 * None of these has a `pressHandler`, so even the settings icon navigates back unless a caller
 * copies it and adds one.
 */
export const preDefinedHeaderCombinations = {
  standardClose: standard('close'),
  standardArrow: standard('arrow'),
  standardSettings: standard('settings'),
};

export const backHeader: HeaderConfig = { variant: 'leftElementOnly', element: standard('arrow') };

export const closeHeader: HeaderConfig = { variant: 'rightElementOnly', element: standard('close') };

/**
 * Each call returns a new object, and a new config makes `useHeader` set the header again. Memoize
 * the result in components that render often.
 */
export const actionHeader = (leftIcon: 'arrow' | 'close', action: ReactNode): HeaderConfig => ({
  variant: 'leftAndRightElement',
  elements: { left: standard(leftIcon), right: { type: 'custom', component: action } },
});
