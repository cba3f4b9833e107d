import { type RouteProp, useRoute } from '@react-navigation/native';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { saveAutomation } from '#/control/saveAutomation';
import type { AppScreens } from '#/core/navigation/navigation';
import type { ModalRoute } from '#/core/navigation/routes';
import { getState } from '#/core/store/storeAccess';
import { getAutomationById } from '#/devices/schedules/automationsSlice';
import { AutomationFormView } from './AutomationFormView';
import { useSaving } from './useSaving';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [ModalRoute.EDIT_AUTOMATION]: { automationId: string; deviceCount: number };
  }
}

export function EditAutomationScreen() {
  const { automationId: id } = useRoute<RouteProp<AppScreens, typeof ModalRoute.EDIT_AUTOMATION>>().params;
  const { t } = useTranslation();
  const [automation] = useState(() => getAutomationById(id)(getState()));
  const { run, isSaving } = useSaving(['Duplicate device state trigger found']);
  return (
    <AutomationFormView
      initialValues={automation}
      headline={t('automation:subtitle_edit')}
      isSaving={isSaving}
      onSave={({ isEnabled, ...draft }) =>
        void run(() =>
          saveAutomation(id, (stored) => {
            // Switched off or on elsewhere meanwhile, it stays so. Whether it sounds, the draft says.
            const { soundEnabled: _, ...kept } = { isEnabled, ...stored };
            return { ...kept, ...draft, id };
          }),
        )
      }
      onRemove={() => void run(() => saveAutomation(id, () => undefined), [])}
    />
  );
}
