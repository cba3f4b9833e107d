import { useNavigation } from '@react-navigation/native';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { ConfirmationButton } from '#/ui/ConfirmationButton';
import { type HeaderConfig, preDefinedHeaderCombinations } from '#/ui/layouts/headerConfig';

/** The way out of an editor and, for what exists already, its removal after a question. */
export function useEditorHeader(
  onRemove: (() => void) | undefined,
  title: string,
  question: string,
): HeaderConfig {
  const { t } = useTranslation();
  const navigation = useNavigation();
  return useMemo(() => {
    const close = preDefinedHeaderCombinations.standardClose;
    if (!onRemove) return { variant: 'rightElementOnly', element: close };
    const remove = (
      <ConfirmationButton
        size="s"
        red
        outline
        text={t('common:remove')}
        confirmationTitle={title}
        confirmationMessage={question}
        onPress={() => {
          onRemove();
          navigation.goBack();
        }}
      />
    );
    return {
      variant: 'leftAndRightElement',
      elements: { left: { type: 'custom', component: remove }, right: close },
    };
  }, [onRemove, title, question, navigation, t]);
}
