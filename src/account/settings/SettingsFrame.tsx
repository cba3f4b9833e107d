import type { ComponentProps, ReactNode } from 'react';
import { Header } from '#/ui/Header';
import { type HeaderConfig, preDefinedHeaderCombinations } from '#/ui/layouts/headerConfig';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';

const backArrow: HeaderConfig = {
  variant: 'leftElementOnly',
  element: preDefinedHeaderCombinations.standardArrow,
};

/** A scrolling page of the settings under its heading. */
export const SettingsFrame = ({
  children,
  ...heading
}: ComponentProps<typeof Header> & { children: ReactNode }) => (
  <ModalLayout headerConfig={backArrow} screenBehavior={preDefinedScreenBehaviorCombinations.scroll}>
    <Header {...heading} />
    {children}
  </ModalLayout>
);
