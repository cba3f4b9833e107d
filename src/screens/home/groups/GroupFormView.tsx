import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import type { DeviceRef } from '#/devices/deviceRef';
import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import { MembersForm, type NamedMembers } from '../MembersForm';

interface GroupFormViewProps {
  /** Missing for a new group. */
  initialValues?: DeviceGroup;
  onSave(values: NamedMembers): void;
}

const texts = {
  overline: 'device_group:overline',
  name: 'device_group:add:name_input_label',
  placeholder: 'device_group:add:name_input_placeholder',
  devices: 'device_group:select_devices',
};

export const GroupFormView = ({ initialValues, onSave }: GroupFormViewProps) => (
  <MembersForm
    texts={{ ...texts, headline: initialValues ? 'device_group:edit:headline' : 'device_group:add:headline' }}
    initialValues={initialValues}
    minDevices={1}
    submitOnEnter
    isOffered={isSameKind}
    onSave={onSave}
  />
);

/**
 * Whether a device is of the same kind as the first selected one. A group is controlled like a single device, so it
 * can't contain different kinds.
 */
const isSameKind = ({ productId }: DeviceRef, [first]: readonly DeviceRef[]): boolean =>
  !first || getDeviceTypeId(productId) === getDeviceTypeId(first.productId);
