import { beforeEach, expect, it, vi } from 'vitest';
import { Camera, type CameraProps } from './camera';
import { phoneEvents } from './phoneLink';
import { drawPage, redraw } from './testing/drawPage';

const phone = vi.hoisted(() => ({ code: null as object | null, permission: 'granted' }));
vi.mock('./phoneLink', async (original) => ({
  ...(await original<typeof import('./phoneLink')>()),
  async callPhone(name: string) {
    if (name === 'storageGet') return new TextEncoder().encode(phone.permission);
    const { code } = phone;
    phone.code = null;
    return code;
  },
}));

const read: unknown[] = [];
const errors: unknown[] = [];
const show = (props: Partial<CameraProps>) =>
  redraw(
    <div style={{ height: 300 }}>
      <Camera
        isActive
        onCodes={(codes) => read.push(...codes)}
        onError={(error) => errors.push(error)}
        {...props}
      />
    </div>,
  );
beforeEach(() => {
  drawPage(null);
  read.length = 0;
  errors.length = 0;
  phone.permission = 'granted';
});

const filter = { value: 'https://tovra.example/c/F10002-7K2M', type: 'qr' };

it('reads a code once, and none while it is inactive', async () => {
  show({ isActive: false });
  phone.code = filter;
  phoneEvents.codeShown.emit();
  await new Promise((resolve) => setTimeout(resolve, 800));
  expect(read).toEqual([]);
  show({ isActive: true });
  await expect.poll(() => document.querySelector('img')).not.toBeNull();
  await expect.poll(() => read).toEqual([filter]);
  phone.code = { ...filter, type: 'ean13' };
  phoneEvents.codeShown.emit();
  await expect.poll(() => read).toHaveLength(2);
  expect(errors).toEqual([]);
});

it('reads nothing without permission, and reports why', async () => {
  phone.permission = 'denied';
  phone.code = filter;
  show({});
  await expect.poll(() => errors).toHaveLength(1);
  expect([read, phone.code]).toEqual([[], filter]);
});
