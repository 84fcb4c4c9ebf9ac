import css from './PaneHint.module.css';

/** Stands in the pane beside a list while nothing is chosen there: what to do. */
export const PaneHint = ({ text }: { text: string }) => <p className={css.hint}>{text}</p>;
