import ArrowBackIcon from '@mui/icons-material/ArrowBack';
import IconButton from '@mui/material/IconButton';
import { type ReactNode, use } from 'react';
import { byKey } from '../../text/texts.ts';
import { goBack } from '../layers.ts';
import { withWholeNumbers } from '../wholeNumbers.tsx';
import css from './PageBar.module.css';
import { HasWayBack } from './wayBack.tsx';

export interface PageBarProps {
  title: ReactNode;
  subtitle?: string | null;
  /** Stands before the title, as the company's logo does. */
  leading?: ReactNode;
  /** Icon buttons at the end. */
  actions?: ReactNode;
}

/** The bar at the top of every page. */
export function PageBar({ title, subtitle, leading, actions }: PageBarProps) {
  const hasWayBack = use(HasWayBack);
  return (
    <header className={css.bar}>
      {hasWayBack && (
        <IconButton color="inherit" aria-label={byKey('back')} data-testid="back_button" onClick={() => goBack()}>
          <ArrowBackIcon />
        </IconButton>
      )}
      {leading}
      <div className={css.title}>{typeof title === 'string' ? <TitleAndSubtitle title={title} subtitle={subtitle} /> : title}</div>
      {actions && <div className={css.actions}>{actions}</div>}
    </header>
  );
}

interface TitleAndSubtitleProps {
  title: string;
  subtitle?: string | null;
  titleTestId?: string;
  subtitleTestId?: string;
}

export function TitleAndSubtitle({ title, subtitle, titleTestId, subtitleTestId }: TitleAndSubtitleProps) {
  return (
    <>
      <h1 data-testid={titleTestId}>{withWholeNumbers(title)}</h1>
      {subtitle && <p data-testid={subtitleTestId}>{withWholeNumbers(subtitle)}</p>}
    </>
  );
}
