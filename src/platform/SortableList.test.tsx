import { Text, View } from 'react-native';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { SortableList, useSortableItem } from './SortableList';
import { drawPage } from './testing/drawPage';

const kitchen = { key: 'Kitchen' };
const bathroom = { key: 'Bathroom' };
const attic = { key: 'Attic' };

describe('a row of a list that the user can sort', () => {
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

  /** Drags the first row onto the second one with the mouse: 60 pixels down, and also to the right. */
  const dragKitchen = ({ right }: { right: number }) =>
    userEvent.dragAndDrop(page.getByTestId('Kitchen'), page.getByTestId('Bathroom'), {
      sourcePosition: { x: 20, y: 30 },
      targetPosition: { x: 20 + right, y: 30 },
      steps: 20,
    });

  test('moves down when a mouse drags it, without a long press as on touchscreens', async () => {
    await dragKitchen({ right: 10 });

    expect(onSort).toHaveBeenCalledExactlyOnceWith([bathroom, kitchen, attic]);
  });

  test('stays where it is if the mouse moves mostly sideways', async () => {
    await dragKitchen({ right: 260 });

    expect(onSort).not.toHaveBeenCalled();
  });
});

/** The texts for screen readers, which don't matter here. */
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
