import { beforeEach, describe, expect, it } from 'vitest';
import { letCloudNotifyPhonesFirst } from './testing/cloudTroubles';
import { editTenAutomations, editTenEffects } from './testing/simultaneousEdits';

describe.each([
  ['phones notify each other of changes', { cloudNotifiesPhones: false }],
  ['the cloud also notifies phones of changes', { cloudNotifiesPhones: true }],
])('if %s', (_, { cloudNotifiesPhones }) => {
  beforeEach(() => {
    if (cloudNotifiesPhones) letCloudNotifyPhonesFirst();
  });

  it('an automation keeps both changes when Alice renames it while Bob turns on its sound', async () => {
    const automations = await editTenAutomations({
      alice: { name: 'New' },
      bob: { soundEnabled: true },
    });

    // all ten, in the cloud and on both phones
    for (const automation of automations)
      expect(automation).toMatchObject({ name: 'New', soundEnabled: true });
  });

  it('an effect keeps both changes when Alice renames it while Bob changes its colour', async () => {
    const effects = await editTenEffects({
      alice: { label: 'New' },
      bob: { colors: ['#ffffff'] },
    });

    // all ten, in the cloud and on both phones
    for (const effect of effects) expect(effect).toMatchObject({ label: 'New', colors: ['#ffffff'] });
  });
});
