import type { ComponentType } from 'react';
import { create } from 'zustand';

/**
 * What the sheets are shown with, by their ids. A sheet adds itself where it is defined:
 * `declare module '#/ui/sheets/sheets' { interface SheetPayloads { my_sheet: { onApproval?(): void } } }`
 */
// biome-ignore lint/suspicious/noEmptyInterface: the sheets fill it
export interface SheetPayloads {}

export type SheetId = keyof SheetPayloads;

export interface SheetProps<Payload = unknown> {
  isVisible: boolean;
  /** Hides the sheet; every way of closing it comes here. */
  onClose(): void;
  payload: Payload;
}

interface OpenSheet {
  id: string | null;
  payload: unknown;
  isVisible: boolean;
}

const sheets = new Map<string, ComponentType<SheetProps>>();

/** The sheet that `SheetHost` draws; it keeps its payload until it has slid away. */
export const useOpenSheet = create<OpenSheet>(() => ({ id: null, payload: undefined, isVisible: false }));

/** Sheets join here when their module is loaded, so that any screen can show them by their ids. */
export function registerSheet<Id extends SheetId>(
  id: Id,
  component: ComponentType<SheetProps<SheetPayloads[Id]>>,
): void {
  sheets.set(id, component as ComponentType<SheetProps>);
}

export const findSheet = (id: string | null): ComponentType<SheetProps> | undefined =>
  id === null ? undefined : sheets.get(id);

type PayloadOf<Id extends SheetId> = undefined extends SheetPayloads[Id]
  ? [payload?: SheetPayloads[Id]]
  : [payload: SheetPayloads[Id]];

/** Shows a sheet over whatever screen is open. */
export function showSheet<Id extends SheetId>(id: Id, ...[payload]: PayloadOf<Id>): void {
  useOpenSheet.setState({ id, payload, isVisible: true });
}

export const hideSheet = (): void => useOpenSheet.setState({ isVisible: false });
