import { numberDuplicate } from '#/core/duplicateNames';
import { dispatch, getState } from '#/core/store/storeAccess';
import { deviceGroupActions, getDeviceGroups } from '#/devices/deviceGroupsSlice';
import type { NamedMembers } from '../MembersForm';
import { GroupFormView } from './GroupFormView';

export const AddNewDeviceGroupScreen = () => <GroupFormView onSave={addGroup} />;

function addGroup({ name, devices }: NamedMembers) {
  const numbered = numberDuplicate(getDeviceGroups(getState()), name);
  dispatch(
    deviceGroupActions.addDeviceGroup({ id: crypto.randomUUID(), name: numbered, type: 'group', devices }),
  );
}
