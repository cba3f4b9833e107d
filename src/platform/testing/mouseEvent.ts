/** Creates a mouse event with the main button held down. */
export const mouseEvent = (type: string, { x = 50, y = 20 } = {}): MouseEvent =>
  new MouseEvent(type, { bubbles: true, cancelable: true, buttons: 1, clientX: x, clientY: y });
