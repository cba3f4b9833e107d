import { useNavigation } from '@react-navigation/native';
import { useMemo } from 'react';
import type { HeaderConfig } from '#/ui/layouts/headerConfig';
import { useRemovalHeader } from '#/ui/layouts/useRemovalHeader';

/** The button for removing the edited item also closes the editor. */
export function useEditorHeader(
  onRemove: (() => void) | undefined,
  title: string,
  question: string,
): HeaderConfig {
  const navigation = useNavigation();
  const removeAndClose = useMemo(
    () =>
      onRemove &&
      (() => {
        onRemove();
        navigation.goBack();
      }),
    [onRemove, navigation],
  );
  return useRemovalHeader({ onRemove: removeAndClose, title, question });
}
