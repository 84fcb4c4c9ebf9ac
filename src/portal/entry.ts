import { dprint } from '../reports/log.ts';
import { handledQuery, unnoticed } from '../server/handled.ts';
import { PortalConfigQuery } from './portal.generated.ts';

/** Whether this server has a support portal, and whether the app shows the ways into it. Without an answer there are none. */
export async function loadPortalEntryConfig() {
  try {
    const { portalConfig } = await handledQuery(PortalConfigQuery, {}, unnoticed);
    const enabled = portalConfig?.enabled === true;
    return { enabled, showEntryPoints: enabled && portalConfig?.showEntryPoints === true };
  } catch (error) {
    dprint('Portal config check failed', error);
    return { enabled: false, showEntryPoints: false };
  }
}
