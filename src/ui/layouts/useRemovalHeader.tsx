import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { ConfirmationButton } from '../ConfirmationButton';
import { closeHeader, type HeaderConfig, preDefinedHeaderCombinations } from './headerConfig';

interface RemovalHeaderOptions {
  /** Only for what exists already. */
  onRemove: (() => void) | undefined;
  title: string;
  question: string;
  disabled?: boolean;
}

/** The way out of an editor and, beside it, the removal of what it edits, after a question. */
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
