import { afterEach, beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { followScreens } from './screenFocus';

// Users of a keyboard or a screen reader must never lose their place. So the focus moves on when its element disappears,
// and every new screen starts at its headline.

let focus: ReturnType<typeof followScreens>;
beforeEach(() => {
  // The third row hides a transparent button until the user swipes the row. That button must never get the focus.
  document.body.innerHTML = `
    <h1>Tasks</h1>
    <ul>
      <li><button>First</button></li>
      <li><button>Second</button><button>Switch</button></li>
      <li><button style="opacity: 0">Remove</button><button>Third</button></li>
    </ul>
    <div><input aria-label="Name" /><button>Clear name</button></div>
    <button>Save</button>`;
  focus = followScreens();
  focus.show('tasks'); // the app calls this whenever it shows a screen
});
afterEach(() => focus.stop());

const button = (name: string) => page.getByRole('button', { name });
const headline = page.getByRole('heading');

const removeRowOf = (name: string) => button(name).element().parentElement!.remove();
const remove = (name: string) => button(name).element().remove();
const disable = (name: string) => button(name).element().setAttribute('disabled', '');

// The rows are "First", "Second" and "Third". Below them are the buttons "Clear name" and "Save".
test.each([
  ['from a removed row to the next one', { from: 'Second', change: removeRowOf, to: 'Third' }],
  ['from the removed last row to the previous one', { from: 'Third', change: removeRowOf, to: 'Second' }],
  ['from the removed last button to the one before it', { from: 'Save', change: remove, to: 'Clear name' }],
  ['from a disabled button to the next one', { from: 'Clear name', change: disable, to: 'Save' }],
])('the focus moves %s', async (_, { from, change, to }) => {
  await expect.element(headline).toHaveFocus();
  (button(from).element() as HTMLElement).focus();

  change(from);

  await expect.element(button(to)).toHaveFocus();
});

test('if the row that opened a screen is gone when the user returns, the next row gets the focus', async () => {
  await userEvent.click(button('Second'));
  focus.show('task');
  removeRowOf('Second');
  await expect.element(headline).toHaveFocus(); // the focus has left the list, because the new screen starts at its headline

  focus.show('tasks');

  await expect.element(button('Third')).toHaveFocus();
});

// The focus doesn't return to the text field itself, because that would open the phone's keyboard.
test('after a dialog, the focus moves to the "Clear name" button next to the text field that was used last', async () => {
  await expect.element(headline).toHaveFocus();
  const field = page.getByRole('textbox').element() as HTMLElement;
  field.focus();
  field.blur(); // the user leaves the field before the dialog opens

  const message = document.createElement('dialog');
  message.innerHTML = '<button>OK</button>';
  document.body.append(message);
  message.showModal();
  await expect.element(button('OK')).toHaveFocus();

  message.remove();

  await expect.element(button('Clear name')).toHaveFocus();
});

test('a screen that renders late still starts at its own headline', async () => {
  await userEvent.click(button('Save'));
  focus.show('task');
  await expect.element(headline).toHaveFocus(); // for now, only the headline of the old screen exists

  renderOverOldScreen('<button>Back</button><h1>Task</h1>');

  await expect.element(page.getByRole('heading', { name: 'Task' })).toHaveFocus();
});

/** Adds a new screen to the page, and hides the old one from screen readers, as the app does. */
function renderOverOldScreen(html: string): void {
  for (const part of document.body.children) part.ariaHidden = 'true';
  document.body.insertAdjacentHTML('beforeend', `<div>${html}</div>`);
}
