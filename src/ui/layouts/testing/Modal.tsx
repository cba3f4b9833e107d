import type { ReactNode } from 'react';
import type { HeaderConfig, HeaderElement } from '../headerConfig';
import { ModalLayout } from '../ModalLayout';
import type { ScreenBehavior } from '../screenBehavior';

interface ModalProps {
  /** The buttons at the left and right end of the header. */
  left?: HeaderElement;
  right?: HeaderElement;
  screenBehavior?: ScreenBehavior;
  withFormContext?: boolean;
  children?: ReactNode;
}

/** A modal with up to two buttons in its header. */
export const Modal = ({ left, right, screenBehavior = { type: 'default' }, ...others }: ModalProps) => (
  <ModalLayout headerConfig={createHeader(left, right)} screenBehavior={screenBehavior} {...others} />
);

function createHeader(left?: HeaderElement, right?: HeaderElement): HeaderConfig {
  if (left && right) return { variant: 'leftAndRightElement', elements: { left, right } };
  if (left) return { variant: 'leftElementOnly', element: left };
  if (right) return { variant: 'rightElementOnly', element: right };
  return { variant: 'blankHeader' };
}
