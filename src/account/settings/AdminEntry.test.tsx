import { beforeEach, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { appActions } from '#/core/appSlice';
import { dispatch, getState } from '#/core/store/storeAccess';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { dragMouse } from '#/ui/testing/mouse';
import { AdminEntry } from './AdminEntry';

vi.mock('#/core/environment', async (original) => ({ ...(await original<object>()), PIN: '4711' }));

const version = page.getByText(/^version/);
/** The field for the PIN. The dialog around it has the same name. */
const pin = page.getByLabelText('PIN', { exact: true }).last();

beforeEach(async () => {
  renderInKit(<AdminEntry />);
  await expect.element(version).toBeVisible();
});

it('turns the admin tools on after a tap, a swipe down and the PIN', async () => {
  dispatch(appActions.setIsAdmin(false));

  await tapAndSwipeDown();
  await userEvent.type(pin, '471');
  expect(getState().app.isAdmin).toBe(false);

  await userEvent.type(pin, '1');
  expect(getState().app.isAdmin).toBe(true);
  await expect.element(pin).not.toBeInTheDocument();
});

it('turns the admin tools off after a tap and a swipe down', async () => {
  dispatch(appActions.setIsAdmin(true));

  await tapAndSwipeDown();

  await expect.poll(() => getState().app.isAdmin).toBe(false);
});

async function tapAndSwipeDown() {
  await version.click();
  await dragMouse(version.element(), { y: 40 });
}
