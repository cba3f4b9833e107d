import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { renderInKit } from '../kitPage/renderInKit';
import { CustomToastInfo } from './toastConfig';

/** A toast is a short message that disappears after some seconds. `text1` is its text. */
test('a toast is announced as an alert only while it is visible', async () => {
  const alert = page.getByRole('alert');

  renderInKit(<CustomToastInfo text1="News" isVisible />);
  await expect.element(alert).toBeVisible();

  renderInKit(<CustomToastInfo text1="News" isVisible={false} />);
  await expect.element(alert).not.toBeInTheDocument();
});
