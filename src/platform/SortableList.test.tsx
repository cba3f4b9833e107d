import { Text, View } from 'react-native';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { SortableList, useSortableItem } from './SortableList';
import { drawPage } from './testing/drawPage';

const kitchen = { key: 'Kitchen' };
const bathroom = { key: 'Bathroom' };
const attic = { key: 'Attic' };

describe('a mouse', () => {
  const onSort = vi.fn();

  beforeEach(() => {
    onSort.mockClear();
    drawPage(
      <SortableList
        items={[kitchen, bathroom, attic]}
        texts={texts}
        onSort={onSort}
        renderItem={({ key }) => <Row name={key} />}
      />,
    );
  });

  /** Drags the first row onto the second. `x` is the horizontal position at which the drag ends. */
  const dragKitchen = ({ x }: { x: number }) =>
    userEvent.dragAndDrop(page.getByTestId('Kitchen'), page.getByTestId('Bathroom'), {
      sourcePosition: { x: 20, y: 50 },
      targetPosition: { x, y: 40 },
      steps: 20,
    });

  test('drags an item up or down at once', async () => {
    await dragKitchen({ x: 30 });

    expect(onSort).toHaveBeenCalledExactlyOnceWith([bathroom, kitchen, attic]);
  });

  test('drags no item sideways', async () => {
    await dragKitchen({ x: 280 });

    expect(onSort).not.toHaveBeenCalled();
  });
});

/** What a screen reader announces, which doesn't matter here. */
const texts = {
  handle: String,
  howTo: '',
  lifted: String,
  moved: String,
  dropped: String,
  putBack: String,
};

function Row({ name }: { name: string }) {
  return (
    <View {...useSortableItem().areaProps} testID={name} style={{ width: 300, height: 60 }}>
      <Text>{name}</Text>
    </View>
  );
}
