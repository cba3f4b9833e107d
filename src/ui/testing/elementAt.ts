/**
 * Returns the element that a press on another element would hit. The position is given in shares of that element's width
 * and height. By default, it is the centre.
 */
export function elementAt(element: Element, { x = 0.5, y = 0.5 } = {}): Element | null {
  const { left, top, width, height } = element.getBoundingClientRect();
  return document.elementFromPoint(left + x * width, top + y * height);
}
