import { useState } from 'react';
import { Text } from 'react-native';
import { describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { drawPage, redraw } from '#/platform/testing/drawPage';
import { KitProviders } from '#/ui/kitPage/KitProviders';
import { DetailContext } from './DetailContext';
import { TabView, type TabViewProps } from './TabView';

describe('the tabs of a lamp', () => {
  const colors = { title: 'colors', content: <Text>The colours of the lamp</Text> };
  const whites = { title: 'whites', content: <Text>The whites of the lamp</Text> };
  const effects = { title: 'effects', content: <Text>The effects of the lamp</Text> };
  const allTabs = [colors, whites, effects];

  const tab = (name: string) => page.getByRole('tab', { name });
  const addButton = page.getByRole('button', { name: 'Add' });

  it('open the initial tab, and then those that the user selects', async () => {
    const onActive = vi.fn();
    drawPage(<DetailScreen tabs={allTabs} initialTabIndex={1} onActive={onActive} />);
    await expect.element(page.getByText('The whites of the lamp')).toBeVisible();
    expect(onActive.mock.calls).toEqual([[1]]);

    await userEvent.click(tab('colors'));

    await expect.element(page.getByText('The colours of the lamp')).toBeVisible();
    await expect.element(page.getByText('The whites of the lamp')).not.toBeInTheDocument();
    expect(onActive.mock.calls).toEqual([[1], [0]]);
  });

  it('select another tab when the initial tab changes', async () => {
    const onActive = vi.fn();
    drawPage(<DetailScreen tabs={allTabs} initialTabIndex={1} onActive={onActive} />);
    await expect.element(tab('whites')).toHaveAttribute('aria-selected', 'true');

    redraw(<DetailScreen tabs={allTabs} initialTabIndex={2} onActive={onActive} />);

    await expect.element(tab('effects')).toHaveAttribute('aria-selected', 'true');
    expect(onActive.mock.calls).toEqual([[1], [2]]);
  });

  it('show the first tab if the selected tab is removed', async () => {
    const onActive = vi.fn();
    drawPage(<DetailScreen tabs={allTabs} initialTabIndex={2} onActive={onActive} />);
    await expect.element(page.getByText('The effects of the lamp')).toBeVisible();

    redraw(<DetailScreen tabs={[colors, whites]} initialTabIndex={2} onActive={onActive} />);

    await expect.element(page.getByText('The colours of the lamp')).toBeVisible();
    expect(onActive.mock.calls).toEqual([[2]]); // no call for the first tab, which nobody has selected
  });

  it('have a button to add an effect only on the last tab', async () => {
    const navigateToAddEffect = vi.fn();
    drawPage(<DetailScreen tabs={allTabs} navigateToAddEffect={navigateToAddEffect} />);

    await userEvent.click(tab('effects'));
    await userEvent.click(addButton);
    expect(navigateToAddEffect).toHaveBeenCalledOnce();

    await userEvent.click(tab('colors'));
    await expect.element(addButton).not.toBeInTheDocument();
  });

  it('have no button to add an effect if the app has no editor for effects', async () => {
    drawPage(<DetailScreen tabs={allTabs} initialTabIndex={2} navigateToAddEffect={() => {}} />);
    await expect.element(addButton).toBeVisible();

    redraw(<DetailScreen tabs={allTabs} initialTabIndex={2} />);

    await expect.element(addButton).not.toBeInTheDocument();
  });
});

/** Shows the tabs, and below them the button that they add to the bottom of the screen. */
function DetailScreen(props: TabViewProps) {
  const [bottomElement, setBottomElement] = useState<React.ReactNode>();
  const [context] = useState({ setBottomElement });
  return (
    <KitProviders>
      <DetailContext value={context}>
        <TabView {...props} />
        {bottomElement}
      </DetailContext>
    </KitProviders>
  );
}
