import CloseIcon from '@mui/icons-material/Close';
import IconButton from '@mui/material/IconButton';
import type { ReactNode } from 'react';
import { byKey } from '../../text/texts.ts';
import { DialogModal, openDialog } from './dialogs.tsx';
import css from './sheets.module.css';

type Render<Result> = (close: (result?: Result) => void) => ReactNode;

const backdrop = { backdrop: { transitionDuration: 120 } };

/** Shows something at the bottom of the screen, as high as it needs to be. */
export function showSheet<Result = void>(render: Render<Result>): Promise<Result | undefined> {
  return openDialog<Result>((close) => (
    <DialogModal onClose={() => close()} slotProps={backdrop}>
      <div role="dialog" aria-modal tabIndex={-1} className={css.sheet}>
        <WayOut close={close} />
        {render(close)}
      </div>
    </DialogModal>
  ));
}

/** Shows a longer list at the bottom of the screen: it opens over half of it and can be dragged up and down. */
export function showDraggableSheet<Result = void>(render: Render<Result>): Promise<Result | undefined> {
  return openDialog<Result>((close) => (
    <DialogModal onClose={() => close()} slotProps={backdrop}>
      <div tabIndex={-1} className={css.track} ref={openOverHalf}>
        <div role="dialog" aria-modal className={css.sheet}>
          <WayOut close={close} />
          {render(close)}
        </div>
      </div>
    </DialogModal>
  ));
}

const WayOut = ({ close }: { close: () => void }) => (
  <IconButton className={css.wayOut} color="inherit" aria-label={byKey('close')} onClick={() => close()}>
    <CloseIcon />
  </IconButton>
);

/** Unscrolled it covers 35 % of the screen; it starts with 55 %. */
const openOverHalf = (track: HTMLElement | null) => track?.scrollTo(0, innerHeight * 0.2);
