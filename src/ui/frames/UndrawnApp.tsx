import { session } from '../../server/handled.ts';
import { memory } from '../../storage/small/memory.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../buttons.tsx';
import css from './Drawable.module.css';

/**
 * Says that the first page can't be drawn, from which no way leads back. The device keeps its user's record, so what support has mended there comes
 * only with a new sign-in, and others want to use the device meanwhile.
 */
export const UndrawnApp = () => (
  <div className={css.undrawn} role="alert">
    <p>{byKey('app_not_drawn')}</p>
    <BigMaterialButton text={byKey('load_app_again')} onClick={() => location.reload()} />
    {memory.get('auth_token') && <BigMaterialButton text={byKey('sign_out')} color="inherit" onClick={() => session.end?.()} />}
  </div>
);
