import { Text, View } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { SortableList, useSortableItem } from './SortableList';
import { drawPage } from './testing/drawPage';

const name = () => 'item';
const texts = { handle: name, howTo: '', lifted: name, moved: name, dropped: name, putBack: name };
const items = ['one', 'two', 'three'].map((key) => ({ key }));

const Row = ({ text }: { text: string }) => (
  <View {...useSortableItem().areaProps} testID={text} style={{ width: 300, height: 60 }}>
    <Text>{text}</Text>
  </View>
);

test('a mouse drags an item up or down at once, but not sideways', async () => {
  const onSort = vi.fn();
  drawPage(
    <SortableList items={items} texts={texts} onSort={onSort} renderItem={({ key }) => <Row text={key} />} />,
  );
  const drag = (x: number) =>
    userEvent.dragAndDrop(page.getByTestId('one'), page.getByTestId('two'), {
      sourcePosition: { x: 20, y: 50 },
      targetPosition: { x, y: 40 },
      steps: 20,
    });
  await drag(280);
  expect(onSort).not.toHaveBeenCalled();
  await drag(30);
  expect(onSort).toHaveBeenCalledExactlyOnceWith([items[1], items[0], items[2]]);
});
