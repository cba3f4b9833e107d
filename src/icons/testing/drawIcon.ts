import { type ComponentType, createElement } from 'react';
import { drawPage } from '#/platform/testing/drawPage';

/** Draws an icon, alone on the page, and returns its SVG element. */
export function drawIcon<Props extends object>(Icon: ComponentType<Props>, props: Props): SVGSVGElement {
  drawPage(createElement(Icon, props));
  return document.querySelector('svg')!;
}
