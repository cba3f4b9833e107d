import { Text } from 'react-native';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { drawPage, redraw } from './testing/drawPage';

// The browser replaces the page's text nodes when it translates them. React still has the old nodes, so it could fail to
// change a text.
test('after the browser has translated a page, its texts can still change, appear and disappear', async () => {
  /** Draws "1 QR-Code", or a longer text such as "Your 2 QR-Codes are here". */
  const draw = (count: number) => (
    <Text testID="text">
      {count > 1 && 'Your '}
      <Text>
        {count} QR-Code{count > 1 && 's'}
      </Text>
      {count > 1 && ' are here'}
    </Text>
  );
  const text = page.getByTestId('text');
  const expectText = (expected: string) => expect.poll(() => text.element().textContent).toBe(expected);
  drawPage(draw(2));
  await expectText('Your 2 QR-Codes are here');

  translate(text.element());
  redraw(draw(3)); // changes the number
  await expectText('Your 3 QR-Codes are here');

  translate(text.element());
  redraw(draw(1)); // removes "Your", "s" and "are here"
  await expectText('1 QR-Code');

  translate(text.element());
  redraw(draw(2)); // adds them again
  await expectText('Your 2 QR-Codes are here');
});

/** Wraps each text in a new element, as browsers do when they translate a page. */
function translate(element: Element) {
  for (const child of [...element.childNodes]) {
    if (child instanceof Element) translate(child);
    else {
      const translated = document.createElement('font');
      child.replaceWith(translated);
      translated.append(child.textContent!);
    }
  }
}
