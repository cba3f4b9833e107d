import { afterEach, beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { followScreens } from './screenFocus';

let focus: ReturnType<typeof followScreens>;
beforeEach(() => {
  document.body.innerHTML = `
    <h1>Tasks</h1>
    <ul>
      <li><button style="opacity: 0">Swipe</button><button>First</button></li>
      <li><button>Second</button><button>Switch</button></li>
      <li><button>Third</button></li>
    </ul>
    <div><input aria-label="Name" /><button>Clear</button></div>
    <button>Save</button>`;
  focus = followScreens();
  focus.show('tasks');
});
afterEach(() => focus.stop());

const button = (name: string) => page.getByRole('button', { name });
const removeRow = (name: string) => button(name).element().parentElement!.remove();
const disable = (name: string) => button(name).element().setAttribute('disabled', '');
const headline = page.getByRole('heading');

test.each([
  ['the next row', { focused: 'Second', remove: () => removeRow('Second'), next: 'Third' }],
  ['the previous row', { focused: 'Third', remove: () => removeRow('Third'), next: 'Second' }],
  ['the last control', { focused: 'Save', remove: () => button('Save').element().remove(), next: 'Clear' }],
  ['its neighbour', { focused: 'Clear', remove: () => disable('Clear'), next: 'Save' }],
])('when the focused element disappears, the focus moves to %s', async (_, { focused, remove, next }) => {
  await expect.element(headline).toHaveFocus();
  (button(focused).element() as HTMLElement).focus();

  remove();

  await expect.element(button(next)).toHaveFocus();
});

test('going back to a list focuses the neighbour of a row that has been removed in the meantime', async () => {
  await userEvent.click(button('Second'));
  focus.show('task');
  removeRow('Second');
  await expect.element(headline).toHaveFocus();

  focus.show('tasks');

  await expect.element(button('Third')).toHaveFocus();
});

test('after a dialog, the focus is next to the text field that had it before', async () => {
  await expect.element(headline).toHaveFocus();
  const field = page.getByRole('textbox').element() as HTMLElement;
  field.focus();
  field.blur();

  const message = document.createElement('dialog');
  message.innerHTML = '<button>OK</button>';
  document.body.append(message);
  message.showModal();
  await expect.element(button('OK')).toHaveFocus();

  message.remove();

  await expect.element(button('Clear')).toHaveFocus();
});

test('a screen that renders late still starts at its own headline', async () => {
  await userEvent.click(button('Save'));
  focus.show('task');
  await expect.element(headline).toHaveFocus();
  for (const part of document.body.children) part.ariaHidden = 'true';
  document.body.insertAdjacentHTML('beforeend', '<div><button>Back</button><h1>Task</h1></div>');
  await expect.element(page.getByRole('heading', { name: 'Task' })).toHaveFocus();
});
