import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { ConfirmationButton } from '../ConfirmationButton';
import { closeHeader, type HeaderConfig, preDefinedHeaderCombinations } from './headerConfig';

interface RemovalHeaderOptions {
  /** Undefined for something that is still being created, and can't be removed yet. */
  onRemove: (() => void) | undefined;
  title: string;
  question: string;
  disabled?: boolean;
}

/** Returns the header of an editor, with a close button and a button that removes the record after confirmation. */
export function useRemovalHeader(options: RemovalHeaderOptions): HeaderConfig {
  const { onRemove, title, question, disabled } = options;
  const { t } = useTranslation();
  return useMemo(() => {
    if (!onRemove) return closeHeader;
    const remove = (
      <ConfirmationButton
        size="s"
        red
        outline
        disabled={disabled}
        text={t('common:remove')}
        confirmationTitle={title}
        confirmationMessage={question}
        onPress={onRemove}
      />
    );
    return {
      variant: 'leftAndRightElement',
      elements: {
        left: { type: 'custom', component: remove },
        right: preDefinedHeaderCombinations.standardClose,
      },
    };
  }, [onRemove, title, question, disabled, t]);
}
