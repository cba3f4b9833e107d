import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { followScreens } from './screenFocus';

// Users of a keyboard or a screen reader must never lose their place. So the focus moves on when its element disappears,
// and every new screen starts at its headline.

let focus: ReturnType<typeof followScreens>;
beforeEach(async () => {
  // Row 3 has a transparent button, which appears when the user swipes the row. That button must never get the focus.
  document.body.innerHTML = `
    <h1>Tasks</h1>
    <ul>
      <li><button>Row 1</button></li>
      <li><button>Row 2</button><button>Switch</button></li>
      <li><button style="opacity: 0">Remove</button><button>Row 3</button></li>
    </ul>
    <div><input /><button>Button 1</button></div>
    <button>Button 2</button>`;
  focus = followScreens();
  vi.useFakeTimers();
  focus.show('tasks'); // the app calls this whenever it shows a screen
  vi.runAllTimers(); // skips the half second in which the app looks for the headline, and doesn't follow the focus yet
  vi.useRealTimers();
  await expect.element(headline).toHaveFocus();
});
afterEach(() => focus.stop());

const headline = page.getByRole('heading');
const button = (name: string) => page.getByRole('button', { name });
const findButton = (name: string) => button(name).element() as HTMLElement;
/** Removes a button, together with its row if it is in one. */
const remove = (name: string) => (findButton(name).closest('li') ?? findButton(name)).remove();

test.each([
  ['row to the next one', { removed: 'Row 2', focused: 'Row 3' }],
  ['last row to the previous one', { removed: 'Row 3', focused: 'Row 2' }],
  ['last button to the previous one', { removed: 'Button 2', focused: 'Button 1' }],
])('the focus moves from the removed %s', async (_, { removed, focused }) => {
  findButton(removed).focus();

  remove(removed);

  await expect.element(button(focused)).toHaveFocus();
});

test('the focus moves from a disabled button to the next one', async () => {
  findButton('Button 1').focus();

  findButton('Button 1').setAttribute('disabled', '');

  await expect.element(button('Button 2')).toHaveFocus();
});

test('when the user returns to a row that is gone, the next row gets the focus', async () => {
  await userEvent.click(button('Row 2'));
  focus.show('task');
  remove('Row 2');
  await expect.element(headline).toHaveFocus(); // the new screen starts at its headline

  focus.show('tasks');

  await expect.element(button('Row 3')).toHaveFocus();
});

// The focus doesn't return to the text field itself, because that would open the phone's keyboard.
test('after a dialog, the button after the last used text field gets the focus', async () => {
  const field = page.getByRole('textbox').element() as HTMLElement;
  field.focus();
  field.blur();
  const dialog = openDialog('<button>OK</button>');
  await expect.element(button('OK')).toHaveFocus();

  dialog.remove();

  await expect.element(button('Button 1')).toHaveFocus();
});

test('a screen that renders late still starts at its own headline', async () => {
  await userEvent.click(button('Button 1'));
  focus.show('task');
  await expect.element(headline).toHaveFocus(); // for now, only the headline of the old screen exists

  hideOldScreenFromScreenReaders(); // it stays in the page, behind the new one
  document.body.insertAdjacentHTML('beforeend', '<div><button>Back</button><h1>Task</h1></div>');

  await expect.element(page.getByRole('heading', { name: 'Task' })).toHaveFocus();
});

function openDialog(html: string): HTMLElement {
  const dialog = document.createElement('dialog');
  dialog.innerHTML = html;
  document.body.append(dialog);
  dialog.showModal();
  return dialog;
}

function hideOldScreenFromScreenReaders(): void {
  for (const part of document.body.children) part.ariaHidden = 'true';
}
