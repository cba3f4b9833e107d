import { useTranslation } from 'react-i18next';
import { saveAutomation } from '#/control/saveAutomation';
import { numberDuplicate } from '#/core/duplicateNames';
import { getState } from '#/core/store/storeAccess';
import { getAutomations } from '#/devices/schedules/automationsSlice';
import { AutomationFormView } from './AutomationFormView';
import { useSaving } from './useSaving';

export function AddNewAutomationScreen() {
  const { t } = useTranslation();
  const { run, isSaving } = useSaving([
    'Duplicate device state trigger found',
    'ThrottlerException: Too Many Requests',
  ]);
  return (
    <AutomationFormView
      headline={t('automation:add_new_automation')}
      isSaving={isSaving}
      onSave={(draft) => {
        const id = crypto.randomUUID();
        void run(() =>
          saveAutomation(id, () => {
            const name = numberDuplicate(getAutomations(getState()), draft.name);
            return { ...draft, id, name };
          }),
        );
      }}
    />
  );
}
