import AddIcon from '@mui/icons-material/Add';
import ChevronRightIcon from '@mui/icons-material/ChevronRight';
import useMediaQuery from '@mui/material/useMediaQuery';
import type { CSSProperties, ReactNode } from 'react';
import { type Action, actionName, offered } from '../ui/actions.tsx';
import { classes } from '../ui/classes.ts';
import { MenuCard } from '../ui/rows/MenuCard.tsx';
import { textOn } from '../ui/theme.ts';
import css from './EntryCard.module.css';

interface EntryCardProps {
  color: `#${string}`;
  icon: ReactNode;
  title: string;
  /** The documents from which these are made, with the colour of their group. */
  from?: { title: string; color?: string };
  onClick?: () => unknown;
  /** The card makes a new document; otherwise it leads on. */
  forNew?: boolean;
  /** The other things to do with these documents. */
  features?: Action[];
  /** The documents from which these are made, or that are made from these. Only a roomy card has space for them. */
  links?: Action[];
  /** Words stand beside the icons, as they always do on a wide screen. */
  roomy?: boolean;
  'data-testid'?: string;
}

/** An entry of the menu, in every form of it. */
export function EntryCard({ color, icon, title, from, onClick, forNew, features = [], links = [], roomy, ...rest }: EntryCardProps) {
  const isWide = useMediaQuery('(min-width: 800px)');
  return (
    <MenuCard color={color} onClick={onClick} {...rest}>
      <div className={css.entry} style={{ '--card': color, '--on-card': textOn(color) } as CSSProperties}>
        <div className={css.head}>
          {icon}
          <span className={css.words}>
            {from && (
              <small>
                {from.color && <i style={{ background: from.color }} />}
                {from.title}
              </small>
            )}
            <strong>{title}</strong>
          </span>
          {onClick && <span data-testid="main-menu-card-right-side-icon">{forNew ? <AddIcon /> : <ChevronRightIcon />}</span>}
        </div>
        {roomy || isWide ? (
          <div className={css.columns}>
            {features.length > 0 && <Buttons actions={features} />}
            {roomy && links.length > 0 && <Buttons actions={links} forLinks />}
          </div>
        ) : (
          features.length > 0 && <Buttons actions={features} onlyIcons />
        )}
      </div>
    </MenuCard>
  );
}

const Buttons = ({ actions, onlyIcons, forLinks }: { actions: Action[]; onlyIcons?: boolean; forLinks?: boolean }) => (
  <div className={classes(css.buttons, forLinks && css.links)}>
    {offered(actions).map((action) => (
      <button
        key={action['data-testid']}
        type="button"
        aria-label={actionName(action)}
        title={actionName(action)}
        data-testid={action['data-testid']}
        onClick={() => action.run()}
      >
        {action.icon}
        {!onlyIcons && <span className={css.label}>{actionName(action)}</span>}
      </button>
    ))}
  </div>
);
