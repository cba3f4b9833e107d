import { FlatList, PanResponder, Text, View } from 'react-native';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { drawPage, redraw } from './testing/drawPage';

// React Native's lists can wait for the end of a touch before they render their later rows. It never notices that end if the
// touched view is rendered again in the meantime.
test('a list renders all its rows, even if a touched view was rendered again before the touch ended', async () => {
  const fortyRows = Array.from({ length: 40 }, (_, row) => row);
  drawPage(<TouchableViewAndList rows={[]} />);
  const view = page.getByTestId('view').element();

  view.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true, buttons: 1 }));
  redraw(<TouchableViewAndList rows={fortyRows} />);
  view.dispatchEvent(new MouseEvent('mouseup', { bubbles: true, cancelable: true }));

  await expect.element(page.getByText('Row 39')).toBeInTheDocument();
});

/** Each time it is rendered, the view gets new handlers for touches. */
function TouchableViewAndList({ rows }: { rows: number[] }) {
  const { panHandlers } = PanResponder.create({ onStartShouldSetPanResponder: () => true });
  return (
    <View style={{ height: 300 }}>
      <View testID="view" style={{ height: 40 }} {...panHandlers} />
      <FlatList data={rows} renderItem={({ item }) => <Text>Row {item}</Text>} />
    </View>
  );
}
