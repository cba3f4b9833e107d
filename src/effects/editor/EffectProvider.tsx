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
  /** The sound of the stored effect. */
  selectedSound?: NatureSound;
}

const EffectContext = createContext<EffectContextValue>({ store: createEffectStore([]) });

interface EffectProviderProps {
  /** Missing for a new effect. */
  effectId?: number;
  initialValues: EffectFamilies;
  children: ReactNode;
}

/** Holds an effect while it is being edited. Changes in the store in the meantime don't affect it. */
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

/** Returns a part of the editor's state. The component renders again only if that part changes. */
export const useEffectState = <Part,>(select: (state: EffectState) => Part): Part =>
  useStore(useContext(EffectContext).store, select);

/** Returns the functions that change the steps, as the same object in every render. */
export const useEffectActions = (): Omit<EffectState, 'colorEffects' | 'undoColorEffects'> =>
  useContext(EffectContext).store.getInitialState();

/** Returns a function that appends a copy of a step, or shows a warning if the effect would be too long. */
export function useAddStep(): (step: EffectStep) => void {
  const { t } = useTranslation();
  const { show } = useAlert();
  const { addStep } = useEffectActions();
  return (step) => {
    if (addStep(step)) return;
    show({ title: t('scene:warning:title'), message: t('scene:warning:message'), type: AlertType.WARN });
  };
}
