import {
  type CSSProperties,
  type KeyboardEvent,
  type MouseEvent,
  useId,
  useLayoutEffect,
  useRef,
} from 'react';
import { onBackKey } from './backKey';
import { answerDialog, type Dialog, useDialogs } from './dialogs';

export function DialogView({ colors }: { colors: CSSProperties }) {
  const dialog = useDialogs(({ dialogs }) => dialogs[0]);
  return dialog ? <OpenDialog key={dialog.id} dialog={dialog} colors={colors} /> : null;
}

export function OpenDialog({ dialog, colors }: { dialog: Dialog; colors: CSSProperties }) {
  const { id, title, message, buttons } = dialog;
  const element = useRef<HTMLDialogElement>(null);
  const name = useId();
  const cancel = buttons.find(({ style }) => style === 'cancel');
  // Enter presses the last button that isn't destructive.
  const initialFocus = buttons.findLastIndex(({ style }) => style !== 'destructive');

  /** Closes the dialog by pressing its cancel button. A dialog without a cancel button can't be dismissed. */
  const leave = () => {
    if (cancel) answerDialog(id, cancel);
  };
  const open = () => {
    const view = element.current;
    if (!view || view.open) return;
    view.showModal(); // keeps the focus inside, and restores it afterwards
    view.querySelectorAll('button')[Math.max(initialFocus, 0)]?.focus();
  };
  useLayoutEffect(() => {
    open();
    const stopBackKey = onBackKey(() => {
      leave();
      return true;
    });
    return () => {
      stopBackKey();
      element.current?.close();
    };
  }, []);

  const pressEscape = (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return;
    event.preventDefault();
    event.stopPropagation();
    leave();
  };
  const tapOutside = ({ target, currentTarget, clientX, clientY }: MouseEvent) => {
    if (target !== currentTarget) return;
    const { left, right, top, bottom } = currentTarget.getBoundingClientRect();
    if (clientX < left || clientX > right || clientY < top || clientY > bottom) leave();
  };

  return (
    <dialog
      ref={element}
      role="alertdialog"
      aria-labelledby={`${name}-${title ? 'title' : 'message'}`}
      aria-describedby={title && message ? `${name}-message` : undefined}
      className="phone-dialog"
      style={colors}
      onKeyDown={pressEscape}
      onClick={tapOutside}
      onCancel={(event) => event.preventDefault()}
      onClose={open}
    >
      {title ? <h2 id={`${name}-title`}>{title}</h2> : null}
      {message ? <p id={`${name}-message`}>{message}</p> : null}
      <div className="phone-dialog-buttons">
        {buttons.map((button, at) => (
          <button key={at} type="button" data-style={button.style} onClick={() => answerDialog(id, button)}>
            {button.text}
          </button>
        ))}
      </div>
    </dialog>
  );
}
