import type { ComponentProps, ReactNode } from 'react';
import { Header } from '#/ui/Header';
import { backHeader } from '#/ui/layouts/headerConfig';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations, type ScreenBehavior } from '#/ui/layouts/screenBehavior';

type SettingsFrameProps = ComponentProps<typeof Header> & {
  screenBehavior?: ScreenBehavior;
  children: ReactNode;
};

export const SettingsFrame = ({
  children,
  screenBehavior = preDefinedScreenBehaviorCombinations.scroll,
  ...heading
}: SettingsFrameProps) => (
  <ModalLayout headerConfig={backHeader} screenBehavior={screenBehavior}>
    <Header {...heading} />
    {children}
  </ModalLayout>
);
