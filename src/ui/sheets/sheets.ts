import type { ComponentType } from 'react';
import { create } from 'zustand';

/**
 * The payloads of all sheets, by sheet id. Each sheet adds its own type where it is defined:
 * `declare module '#/ui/sheets/sheets' { interface SheetPayloads { my_sheet: { onApproval?(): void } } }`
 */
// biome-ignore lint/suspicious/noEmptyInterface: each sheet adds its own entry
export interface SheetPayloads {}

export type SheetId = keyof SheetPayloads;

export interface SheetProps<Payload = unknown> {
  isVisible: boolean;
  /** Hides the sheet. Call this when the user closes the sheet in any way. */
  onClose(): void;
  payload: Payload;
}

interface OpenSheet {
  id: string | null;
  payload: unknown;
  isVisible: boolean;
}

const sheets = new Map<string, ComponentType<SheetProps>>();

/** The sheet that `SheetHost` renders. A hidden sheet keeps its payload, because it has to slide away first. */
export const useOpenSheet = create<OpenSheet>(() => ({ id: null, payload: undefined, isVisible: false }));

/** Registers a sheet, so that any screen can show it by its id. Call this at the top level of the sheet's module. */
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

export function showSheet<Id extends SheetId>(id: Id, ...[payload]: PayloadOf<Id>): void {
  useOpenSheet.setState({ id, payload, isVisible: true });
}

export const hideSheet = (): void => useOpenSheet.setState({ isVisible: false });
