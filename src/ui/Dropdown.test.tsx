import { View } from 'react-native';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Button } from './Button';
import { Dropdown, useDropdownToggle } from './Dropdown';
import { renderInKit } from './kitPage/renderInKit';

test('a dropdown opens to the height of its content, which can close it again', async () => {
  renderInKit(
    <Dropdown header="Mode" expandedStateHeader="Select" animationDuration={0}>
      <View style={{ height: 120 }}>
        <CloseButton />
      </View>
    </Dropdown>,
  );
  const header = page.getByRole('button', { name: 'Mode' });
  await expect.element(header).toHaveAttribute('aria-expanded', 'false');
  const content = document.querySelector('[inert]')!.parentElement!;
  const contentHeight = () => content.getBoundingClientRect().height;
  await expect.poll(contentHeight).toBe(0);

  await userEvent.click(header);
  await expect.poll(contentHeight).toBe(120);

  await userEvent.click(page.getByRole('button', { name: 'Close' }));
  await expect.poll(contentHeight).toBe(0);
  await expect.element(header).toBeVisible();
});

const CloseButton = () => <Button text="Close" onPress={useDropdownToggle()} />;
