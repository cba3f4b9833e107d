/*
 * Lists the stored automations, each with a switch and a press that opens its editor. A switch
 * press goes through the cloud first, and the row follows when the store changes. Failures end in
 * a dialog here and don't reach the row.
 */
import { memo } from 'react';
import { useSelector } from 'react-redux';
import { saveAutomation } from '#/control/saveAutomation';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import type { Automation } from '#/devices/schedules/automation';
import { getAutomations } from '#/devices/schedules/automationsSlice';
import { ScheduleList } from '../ScheduleList';
import { AutomationItem } from './AutomationItem';
import { showAutomationFailure } from './showAutomationFailure';

export const AutomationListView = () => (
  <ScheduleList items={useSelector(getAutomations)} renderRow={renderRow} />
);

const renderRow = (automation: Automation) => <Row automation={automation} />;

/**
 * Renders again only if the store holds a new object for this automation, so a change to one
 * leaves the other rows alone.
 */
const Row = memo(function Row({ automation }: { automation: Automation }) {
  // Two actions with 2 and 1 devices give a `deviceCount` of 3. A device in both actions counts
  // twice.
  const { id, actions } = automation;
  return (
    <AutomationItem
      automation={automation}
      handleTogglePress={(isEnabled) => enableAutomation(id, isEnabled)}
      onPress={() =>
        navigate(ModalRoute.EDIT_AUTOMATION, {
          automationId: id,
          deviceCount: actions.reduce((count, { entityInfo }) => count + entityInfo.length, 0),
        })
      }
    />
  );
});

/** Resolves when the cloud has accepted or refused the change. A refused change is not stored. */
async function enableAutomation(id: string, isEnabled: boolean): Promise<void> {
  try {
    // If the automation is no longer stored, the missing value is passed on, rather than an object
    // with nothing but `isEnabled`.
    await saveAutomation(id, (stored) => stored && { ...stored, isEnabled });
  } catch (failure) {
    showAutomationFailure(failure);
  }
}
