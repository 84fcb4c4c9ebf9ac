import type { THeSetItemPagedQuery_tHeSetItemPagedParametrizedDto_nodes } from '../server/types.generated.ts';

export type Article = THeSetItemPagedQuery_tHeSetItemPagedParametrizedDto_nodes;
