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
  /** Props for the view that a finger or the mouse drags to move the item. */
  areaProps: ViewProps;
  /** Props for the handle that moves the item by keyboard. It has to be inside the view with the `areaProps`. */
  handleProps: ViewProps;
}

const SortableItemContext = createContext<SortableItem>({ isDragged: false, areaProps: {}, handleProps: {} });

/** Returns the drag state and props of the item around this component. */
export const useSortableItem = (): SortableItem => useContext(SortableItemContext);

/**
 * How long a finger has to rest on an item before it drags the item. Shorter touches are taps, or the start of a
 * scroll.
 */
const longPress = { activationConstraint: { delay: 300, tolerance: 8 } };

/**
 * A mouse doesn't scroll by dragging, so it drags an item at once. Small movements still count as a click, and sideways
 * ones don't drag.
 */
const dragUpOrDown = { activationConstraint: { distance: { y: 6 }, tolerance: { x: 8 } } };

/** Screen reader texts about an item in the list. `place` counts from 1. */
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

/** A vertical list whose items can be reordered by touch, mouse or keyboard. */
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
        'aria-roledescription': undefined, // the default is always English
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
