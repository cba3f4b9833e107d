import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Keyboard } from 'react-native';
import { appActions } from '#/core/appSlice';
import { dispatch } from '#/core/store/storeAccess';
import { Button } from '#/ui/Button';
import { Input } from '#/ui/Input';
import { StepLayout } from './StepLayout';
import type { StepProps } from './StepProps';

/** Returns whether the keyboard covers part of the screen, and a function that closes it. */
function useKeyboard(): [isShown: boolean, dismiss: () => void] {
  const [isShown, setIsShown] = useState(false);
  useEffect(() => {
    const listeners = [
      Keyboard.addListener('keyboardDidShow', () => setIsShown(true)),
      Keyboard.addListener('keyboardDidHide', () => setIsShown(false)),
    ];
    return () => {
      for (const listener of listeners) listener.remove();
    };
  }, []);
  const dismiss = () => {
    Keyboard.dismiss();
    setIsShown(false);
  };
  return [isShown, dismiss];
}

/** Lets administrators enter the address of an emulated device. */
export function VirtualDeviceView({ context, send }: StepProps) {
  const { t } = useTranslation();
  const [isKeyboardShown, dismissKeyboard] = useKeyboard();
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
        autoCapitalize="none"
        autoCorrect={false}
        onSubmitEditing={dismissKeyboard}
        onChangeText={(data) => send({ type: 'ENTER_VIRTUAL_IP', data })}
      />
      {!isKeyboardShown && <Button text={t('onboarding:connect_device')} onPress={connect} />}
    </StepLayout>
  );
}
