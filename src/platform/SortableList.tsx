import {
  type Announcements,
  closestCenter,
  DndContext,
  type DragEndEvent,
  KeyboardSensor,
  MouseSensor,
  TouchSensor,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import {
  arrayMove,
  SortableContext,
  sortableKeyboardCoordinates,
  useSortable,
  verticalListSortingStrategy,
} from '@dnd-kit/sortable';
import { createContext, type ReactNode, useContext, useMemo } from 'react';
import type { ViewProps } from 'react-native';

interface SortableItem {
  isDragged: boolean;
  /** Of the view by which a finger or the mouse picks the item up. */
  areaProps: ViewProps;
  /** Of a view within that one, from which the keyboard moves the item. */
  handleProps: ViewProps;
}

const SortableItemContext = createContext<SortableItem>({ isDragged: false, areaProps: {}, handleProps: {} });

/** How the item around this component is dragged. */
export const useSortableItem = (): SortableItem => useContext(SortableItemContext);

/** Shorter presses of a finger are taps or the beginning of a scroll. */
const longPress = { activationConstraint: { delay: 300, tolerance: 8 } };

/** A mouse scrolls nothing: it takes an item along at once, unless it slips in a click or draws the item aside. */
const dragUpOrDown = { activationConstraint: { distance: { y: 6 }, tolerance: { x: 8 } } };

/** What a screen reader says of an item, by its place, which counts from 1. */
export interface SortingTexts {
  handle(place: number): string;
  howTo: string;
  lifted(place: number): string;
  moved(place: number): string;
  dropped(place: number): string;
  putBack(place: number): string;
}

interface SortableListProps<Item extends { key: string }> {
  items: readonly Item[];
  texts: SortingTexts;
  renderItem(item: Item): ReactNode;
  onSort(items: Item[]): void;
}

/** Items below one another, which a finger, the mouse or the keyboard puts in another order. */
export function SortableList<Item extends { key: string }>(props: SortableListProps<Item>) {
  const { items, texts, renderItem, onSort } = props;
  const keys = useMemo(() => items.map(({ key }) => key), [items]);
  const sensors = useSensors(
    useSensor(TouchSensor, longPress),
    useSensor(MouseSensor, dragUpOrDown),
    useSensor(KeyboardSensor, { coordinateGetter: sortableKeyboardCoordinates }),
  );
  const drop = ({ active, over }: DragEndEvent) => {
    if (!over || active.id === over.id) return;
    onSort(arrayMove([...items], keys.indexOf(String(active.id)), keys.indexOf(String(over.id))));
  };
  const placeOf = (item: { id: string | number }) => keys.indexOf(String(item.id)) + 1;
  const announcements: Announcements = {
    onDragStart: ({ active }) => texts.lifted(placeOf(active)),
    onDragOver: ({ active, over }) => texts.moved(placeOf(over ?? active)),
    onDragEnd: ({ active, over }) => texts.dropped(placeOf(over ?? active)),
    onDragCancel: ({ active }) => texts.putBack(placeOf(active)),
  };
  return (
    <DndContext
      sensors={sensors}
      collisionDetection={closestCenter}
      onDragEnd={drop}
      accessibility={{ announcements, screenReaderInstructions: { draggable: texts.howTo } }}
    >
      <SortableContext items={keys} strategy={verticalListSortingStrategy}>
        {items.map((item, index) => (
          <MovingItem key={item.key} id={item.key} name={texts.handle(index + 1)}>
            {renderItem(item)}
          </MovingItem>
        ))}
      </SortableContext>
    </DndContext>
  );
}

function MovingItem({ id, name, children }: { id: string; name: string; children: ReactNode }) {
  const sortable = useSortable({ id });
  const { isDragging, listeners, attributes, setActivatorNodeRef, setNodeRef, transform, transition } =
    sortable;
  const item = useMemo(
    () => ({
      isDragged: isDragging,
      areaProps: { ...listeners } as ViewProps,
      handleProps: {
        ...attributes,
        'aria-label': name,
        'aria-roledescription': undefined, // it would be English
        ref: setActivatorNodeRef,
      } as ViewProps,
    }),
    [isDragging, listeners, attributes, name, setActivatorNodeRef],
  );
  return (
    <div
      ref={setNodeRef}
      style={{
        position: 'relative',
        zIndex: isDragging ? 1 : 0,
        transform: transform ? `translateY(${transform.y}px)` : undefined,
        transition,
      }}
    >
      <SortableItemContext value={item}>{children}</SortableItemContext>
    </div>
  );
}
