import { useUser } from '../../session/session.ts';
import { needsOfflineCodebooks } from '../../session/user.ts';
import { selectAnyArticle } from '../../storage/erp/codebookRefresh.ts';
import { useLive } from '../../storage/useLive.ts';

/** The user should have codebooks on this device, and hasn't. */
export function useLacksCodebooks(): boolean {
  const needsThem = needsOfflineCodebooks(useUser());
  const articles = useLive(selectAnyArticle);
  return needsThem && articles?.length === 0;
}
