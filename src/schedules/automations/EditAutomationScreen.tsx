import { type RouteProp, useRoute } from '@react-navigation/native';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { saveAutomation } from '#/control/saveAutomation';
import { mergeEdit } from '#/core/mergeEdit';
import type { AppScreens } from '#/core/navigation/navigation';
import type { ModalRoute } from '#/core/navigation/routes';
import { getState } from '#/core/store/storeAccess';
import type { Automation } from '#/devices/schedules/automation';
import { getAutomationById } from '#/devices/schedules/automationsSlice';
import { AutomationFormView } from './AutomationFormView';
import { useSaving } from './useSaving';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [ModalRoute.EDIT_AUTOMATION]: { automationId: string; deviceCount: number };
  }
}

const mergeRules = { together: [['actions', 'soundEnabled']] };

export function EditAutomationScreen() {
  const { automationId: id } = useRoute<RouteProp<AppScreens, typeof ModalRoute.EDIT_AUTOMATION>>().params;
  const { t } = useTranslation();
  // The automation as it was when the screen opened. Comparing with it shows what the user has changed.
  const [automation] = useState(() => getAutomationById(id)(getState()));
  const { run, isSaving } = useSaving(['Duplicate device state trigger found']);
  return (
    <AutomationFormView
      initialValues={automation}
      headline={t('automation:subtitle_edit')}
      isSaving={isSaving}
      onSave={(draft) => {
        // The draft has `soundEnabled` only if an action plays a sound, so the old value must not be kept.
        const { soundEnabled: _, ...kept } = { ...automation };
        const edited = { ...kept, ...draft, id };
        const change = (stored?: Automation) =>
          stored && automation ? mergeEdit(automation, edited, stored, mergeRules) : edited;
        void run(() => saveAutomation(id, change));
      }}
      onRemove={() => void run(() => saveAutomation(id, () => undefined), 'removed')}
    />
  );
}
