import { Button } from '#/ui/Button';

interface CommandButtonProps {
  text: string;
  isActive: boolean;
  disabled?: boolean;
  onPress(): void;
}

/** One of a few orders side by side, of which the one in force is filled. */
export const CommandButton = ({ text, ...button }: CommandButtonProps) => (
  <Button size="new" text={text.toUpperCase()} style={{ flex: 1, alignSelf: 'stretch' }} {...button} />
);
