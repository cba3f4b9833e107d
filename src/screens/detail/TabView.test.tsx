import { useState } from 'react';
import { Text } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { DetailContext } from './DetailContext';
import { TabView, type TabViewProps } from './TabView';

const titles = ['color', 'whites', 'effects'];
const tabs = titles.map((title) => ({ title, content: <Text>{`${title} of the lamp`}</Text> }));
const tab = (name: string) => page.getByRole('tab', { name });
const addButton = page.getByRole('button', { name: 'Add' });

let change: (props: Partial<TabViewProps>) => void;

/** Tabs on a detail screen. `change` updates their props. */
function Screen({ first }: { first: Partial<TabViewProps> }) {
  const [bottomElement, setBottomElement] = useState<React.ReactNode>();
  const [screen] = useState({ setBottomElement });
  const [props, setProps] = useState(first);
  change = (next) => setProps((before) => ({ ...before, ...next }));
  return (
    <DetailContext value={screen}>
      <TabView tabs={tabs} {...props} />
      {bottomElement}
    </DetailContext>
  );
}
const show = (first: Partial<TabViewProps>) => renderInKit(<Screen first={first} />);

test('opens the initial tab, and then the tabs that the user selects', async () => {
  const onActive = vi.fn();
  show({ initialTabIndex: 1, onActive });
  await expect.element(page.getByText('whites of the lamp')).toBeVisible();
  await userEvent.click(tab('color'));
  await expect.element(page.getByText('color of the lamp')).toBeVisible();
  await expect.element(page.getByText('whites of the lamp')).not.toBeInTheDocument();
  change({ initialTabIndex: 2 });
  await expect.element(tab('effects')).toHaveAttribute('aria-selected', 'true');
  // If the selected tab is removed, the first one is shown without calling `onActive`.
  change({ tabs: tabs.slice(0, 2) });
  await expect.element(page.getByText('color of the lamp')).toBeVisible();
  expect(onActive.mock.calls).toEqual([[1], [0], [2]]);
});

test('effects can be added only on the last tab, and only if there is an editor', async () => {
  const navigateToAddEffect = vi.fn();
  show({ navigateToAddEffect });
  await expect.element(tab('color')).toBeVisible();
  expect(addButton.query()).toBeNull();
  await userEvent.click(tab('effects'));
  await userEvent.click(addButton);
  expect(navigateToAddEffect).toHaveBeenCalledOnce();
  change({ navigateToAddEffect: undefined });
  await expect.element(addButton).not.toBeInTheDocument();
});
