import Modal, { type ModalProps } from '@mui/material/Modal';
import { createContext, type ReactNode, use, useEffect, useState } from 'react';
import { create } from 'zustand';
import { Drawable, Undrawn } from '../frames/Drawable.tsx';
import { addLayer, nextOrder, ThisPlace } from '../layers.ts';
import { liftOverlay } from '../overlay.ts';

interface OpenDialog {
  id: number;
  content: ReactNode;
  cancel: () => void;
  /** The back button leaves it open. */
  mustBeAnswered: boolean;
}

const useDialogs = create<{ open: readonly OpenDialog[] }>(() => ({ open: [] }));

/**
 * Shows a dialog above everything, from anywhere in the code. It answers what the dialog was closed with; nothing when the user went back
 * or touched beside it.
 */
export function openDialog<Result>(
  render: (close: (result?: Result) => void) => ReactNode,
  { mustBeAnswered = false } = {},
): Promise<Result | undefined> {
  liftOverlay();
  return new Promise((resolve) => {
    const id = nextOrder();
    const close = (result?: Result) => {
      useDialogs.setState(({ open }) => ({ open: open.filter((dialog) => dialog.id !== id) }));
      resolve(result);
    };
    useDialogs.setState(({ open }) => ({ open: [...open, { id, content: render(close), cancel: () => close(), mustBeAnswered }] }));
  });
}

/** Closes all dialogs: a new session starts without those of the old one. */
export function closeAllDialogs() {
  for (const dialog of useDialogs.getState().open) dialog.cancel();
}

/** The newest dialog's place in the order of pages and dialogs; 0 without one. */
export const topDialog = () => useDialogs.getState().open.at(-1)?.id ?? 0;

/** Calls this whenever a dialog opens or closes; call the answer to end that. */
export const followDialogs = (follow: () => void) => useDialogs.subscribe(follow);

/** The element of the innermost dialog around a component. */
const DialogElement = createContext<HTMLElement | null>(null);

/** The dark background with something in front, to which the focus belongs. Every dialog is made of it. */
export const DialogModal = (props: Omit<ModalProps, 'open' | 'container'>) => <Modal {...props} open container={use(DialogElement)} />;

/** All dialogs. Those over which a page has opened wait below it, or nobody could type there: an open dialog takes the focus back. */
export function Dialogs({ topPage }: { topPage: number }) {
  const open = useDialogs((state) => state.open);
  return open.map((dialog) => <DialogLayer key={dialog.id} dialog={dialog} covered={dialog.id < topPage} />);
}

function DialogLayer({ dialog, covered }: { dialog: OpenDialog; covered: boolean }) {
  useEffect(() => addLayer(() => dialog.mustBeAnswered || dialog.cancel(), dialog.id), [dialog]);
  const [element, setElement] = useState<HTMLElement | null>(null);
  return (
    <div ref={setElement} inert={covered} style={{ position: 'relative', zIndex: dialog.id }}>
      <ThisPlace value={dialog.id}>
        <DialogElement value={element}>
          {element && (
            <Drawable
              instead={
                <DialogModal>
                  <div>
                    <Undrawn leave={dialog.cancel} />
                  </div>
                </DialogModal>
              }
            >
              {dialog.content}
            </Drawable>
          )}
        </DialogElement>
      </ThisPlace>
    </div>
  );
}
