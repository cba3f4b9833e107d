import { useState } from 'react';
import { Text } from 'react-native';
import { describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { DetailContext } from './DetailContext';
import { TabView, type TabViewProps } from './TabView';

/** Changes some props of the tabs on the screen. */
let changeProps: (change: Partial<TabViewProps>) => void;

describe('the tabs of a lamp', () => {
  const colors = { title: 'colors', content: <Text>The colours of the lamp</Text> };
  const whites = { title: 'whites', content: <Text>The whites of the lamp</Text> };
  const effects = { title: 'effects', content: <Text>The effects of the lamp</Text> };

  const tab = (name: string) => page.getByRole('tab', { name });
  const addButton = page.getByRole('button', { name: 'Add' });

  it('open the initial tab, and then those that the user selects', async () => {
    const onActive = vi.fn();
    showTabs({ tabs: [colors, whites, effects], initialTabIndex: 1, onActive });
    await expect.element(page.getByText('The whites of the lamp')).toBeVisible();
    expect(onActive).toHaveBeenLastCalledWith(1);

    await userEvent.click(tab('colors'));

    await expect.element(page.getByText('The colours of the lamp')).toBeVisible();
    await expect.element(page.getByText('The whites of the lamp')).not.toBeInTheDocument();
    expect(onActive).toHaveBeenLastCalledWith(0);
    expect(onActive).toHaveBeenCalledTimes(2);
  });

  it('follow a change of the initial tab', async () => {
    const onActive = vi.fn();
    showTabs({ tabs: [colors, whites, effects], initialTabIndex: 1, onActive });
    await expect.element(tab('whites')).toHaveAttribute('aria-selected', 'true');

    changeProps({ initialTabIndex: 2 });

    await expect.element(tab('effects')).toHaveAttribute('aria-selected', 'true');
    expect(onActive.mock.calls).toEqual([[1], [2]]);
  });

  it('show the first tab, without calling `onActive`, if the selected one is removed', async () => {
    const onActive = vi.fn();
    showTabs({ tabs: [colors, whites, effects], initialTabIndex: 2, onActive });
    await expect.element(page.getByText('The effects of the lamp')).toBeVisible();

    changeProps({ tabs: [colors, whites] });

    await expect.element(page.getByText('The colours of the lamp')).toBeVisible();
    expect(onActive.mock.calls).toEqual([[2]]);
  });

  it('have an add button only on the last one by default', async () => {
    const navigateToAddEffect = vi.fn();
    showTabs({ tabs: [colors, whites, effects], navigateToAddEffect });

    await userEvent.click(tab('effects'));
    await userEvent.click(addButton);
    expect(navigateToAddEffect).toHaveBeenCalledOnce();

    await userEvent.click(tab('colors'));
    await expect.element(addButton).not.toBeInTheDocument();
  });

  it('have no add button if there is no editor for effects', async () => {
    showTabs({ tabs: [colors, whites, effects], initialTabIndex: 2, navigateToAddEffect: () => {} });
    await expect.element(addButton).toBeVisible();

    changeProps({ navigateToAddEffect: undefined });

    await expect.element(addButton).not.toBeInTheDocument();
  });
});

/** Shows the tabs above the add button, which they pass to the screen as its `bottomElement`. */
const showTabs = (props: TabViewProps) => renderInKit(<DetailScreen initialProps={props} />);

function DetailScreen({ initialProps }: { initialProps: TabViewProps }) {
  const [props, setProps] = useState(initialProps);
  changeProps = (change) => setProps((last) => ({ ...last, ...change }));
  const [bottomElement, setBottomElement] = useState<React.ReactNode>();
  const [context] = useState({ setBottomElement });
  return (
    <DetailContext value={context}>
      <TabView {...props} />
      {bottomElement}
    </DetailContext>
  );
}
