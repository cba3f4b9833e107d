import { type RouteProp, useRoute } from '@react-navigation/native';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { saveAutomation } from '#/control/saveAutomation';
import { joinEdit } from '#/core/joinEdit';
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

const parts = { together: [['actions', 'soundEnabled']] };

export function EditAutomationScreen() {
  const { automationId: id } = useRoute<RouteProp<AppScreens, typeof ModalRoute.EDIT_AUTOMATION>>().params;
  const { t } = useTranslation();
  // As it was when the screen opened: against that the user's changes show.
  const [automation] = useState(() => getAutomationById(id)(getState()));
  const { run, isSaving } = useSaving(['Duplicate device state trigger found']);
  return (
    <AutomationFormView
      initialValues={automation}
      headline={t('automation:subtitle_edit')}
      isSaving={isSaving}
      onSave={(draft) => {
        // Whether it sounds, the draft says.
        const { soundEnabled: _, ...kept } = { ...automation };
        const edited = { ...kept, ...draft, id };
        const change = (stored?: Automation) =>
          stored && automation ? joinEdit(automation, edited, stored, parts) : edited;
        void run(() => saveAutomation(id, change));
      }}
      onRemove={() => void run(() => saveAutomation(id, () => undefined), 'removed')}
    />
  );
}
