import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Keyboard } from 'react-native';
import { appActions } from '#/core/appSlice';
import { dispatch } from '#/core/store/storeAccess';
import { Button } from '#/ui/Button';
import { Input } from '#/ui/Input';
import { StepLayout } from './StepLayout';
import type { StepProps } from './StepProps';

function useIsKeyboardShown(): boolean {
  const [isShown, setIsShown] = useState(false);
  useEffect(() => {
    const listeners = [
      Keyboard.addListener('keyboardDidShow', () => setIsShown(true)),
      Keyboard.addListener('keyboardDidHide', () => setIsShown(false)),
    ];
    return () => {
      for (const listener of listeners) listener?.remove();
    };
  }, []);
  return isShown;
}

/** For administrators: where an emulated device answers. */
export function VirtualDeviceView({ context, send }: StepProps) {
  const { t } = useTranslation();
  const isKeyboardShown = useIsKeyboardShown();
  const { virtualDeviceIP = '' } = context;
  const connect = () => {
    send({ type: 'SUBMIT' });
    dispatch(appActions.setVirtualDeviceIP(virtualDeviceIP));
  };
  return (
    <StepLayout headline={t('pairing:subtitle')} paragraph={t('pairing:credentials_instruction')}>
      <Input
        value={virtualDeviceIP}
        accessibilityLabel="IP"
        onChangeText={(data) => send({ type: 'ENTER_VIRTUAL_IP', data })}
      />
      {!isKeyboardShown && <Button text={t('onboarding:connect_device')} onPress={connect} />}
    </StepLayout>
  );
}
