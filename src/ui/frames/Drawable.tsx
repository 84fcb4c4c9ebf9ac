import { Component, type ReactNode } from 'react';
import { reportError } from '../../reports/reports.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../buttons.tsx';
import css from './Drawable.module.css';

interface DrawableProps {
  /** When it is another one, its content is drawn anew. */
  subject?: unknown;
  /** Takes the place of a content that can't be drawn. */
  instead: ReactNode;
  children: ReactNode;
}

interface State {
  subject?: unknown;
  hasFailed: boolean;
}

/** A part of the screen that doesn't take the others with it when it can't be drawn, be it by a fault of ours or of a company's settings. */
export class Drawable extends Component<DrawableProps, State> {
  override state: State = { subject: this.props.subject, hasFailed: false };

  static getDerivedStateFromError = () => ({ hasFailed: true });

  static getDerivedStateFromProps = ({ subject }: DrawableProps, before: State) =>
    subject === before.subject ? null : { subject, hasFailed: false };

  override componentDidCatch(error: Error) {
    reportError(error);
  }

  override render() {
    return this.state.hasFailed ? this.props.instead : this.props.children;
  }
}

/** Says that a page or dialog can't be drawn, with the way out of it. */
export const Undrawn = ({ leave }: { leave: () => unknown }) => (
  <div className={css.undrawn} role="alert">
    <p>{byKey('page_not_drawn')}</p>
    <BigMaterialButton text={byKey('back')} onClick={leave} />
  </div>
);
