import DeleteIcon from '@mui/icons-material/DeleteOutlined';
import IconButton from '@mui/material/IconButton';
import type { ReactNode } from 'react';
import { truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import css from './PictureTile.module.css';

interface PictureTileProps {
  /** Below the picture. */
  title?: string | null;
  /** Without it, there is nothing to press. */
  onClick?: () => unknown;
  onDelete?: () => unknown;
  /** The picture, or what stands in its place. */
  children: ReactNode;
  'data-testid'?: string;
}

/** A picture among others. */
export const PictureTile = ({ title, onClick, onDelete, children, ...rest }: PictureTileProps) => (
  <div {...rest} className={css.tile}>
    {onClick ? (
      <button type="button" className={css.picture} aria-label={title?.trim() || byKey('image')} onClick={onClick}>
        {children}
      </button>
    ) : (
      <div className={css.picture}>{children}</div>
    )}
    {truthy(title) && <p>{title}</p>}
    {onDelete && (
      <IconButton className={css.delete} color="error" aria-label={byKey('delete')} onClick={onDelete}>
        <DeleteIcon />
      </IconButton>
    )}
  </div>
);
