import { createContext, type ReactNode, useContext, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useStore } from 'zustand';
import type { NatureSound } from '#/core/appConfig/AppConfig';
import { getState } from '#/core/store/storeAccess';
import { convertEffectCommand, type EffectStep } from '#/devices/effects/effectCommands';
import { getEffectById } from '#/devices/effects/effectsSlice';
import { AlertType, useAlert } from '#/ui/alerts/AlertProvider';
import { createStep, type EffectFamilies } from './effectSteps';
import { createEffectStore, type EffectState, type EffectStore } from './effectStore';

interface EffectContextValue {
  store: EffectStore;
  /** Of the stored effect. */
  selectedSound?: NatureSound;
}

const EffectContext = createContext<EffectContextValue>({ store: createEffectStore([]) });

interface EffectProviderProps {
  /** Absent for a new effect. */
  effectId?: number;
  initialValues: EffectFamilies;
  children: ReactNode;
}

/** Holds an effect while it is being edited. What the store hears meanwhile does not reach it. */
export function EffectProvider({ effectId, initialValues, children }: EffectProviderProps) {
  const [context] = useState((): EffectContextValue => {
    const effect = getEffectById(effectId)(getState());
    const steps = convertEffectCommand(effect);
    return {
      store: createEffectStore(steps.length > 0 ? steps : [createStep(initialValues)]),
      selectedSound: effect?.sound,
    };
  });
  return <EffectContext value={context}>{children}</EffectContext>;
}

export const useSelectedSound = () => useContext(EffectContext).selectedSound;

/** A part of the editor's state; the component is drawn again only when that changes. */
export const useEffectState = <Part,>(select: (state: EffectState) => Part): Part =>
  useStore(useContext(EffectContext).store, select);

/** The ways to change the steps; always the same record. */
export const useEffectActions = (): Omit<EffectState, 'colorEffects' | 'undoColorEffects'> =>
  useContext(EffectContext).store.getInitialState();

/** Appends a copy of the step, or says that there is no room. */
export function useAddStep(): (step: EffectStep) => void {
  const { t } = useTranslation();
  const { show } = useAlert();
  const { addStep } = useEffectActions();
  return (step) => {
    if (addStep(step)) return;
    show({ title: t('scene:warning:title'), message: t('scene:warning:message'), type: AlertType.WARN });
  };
}
