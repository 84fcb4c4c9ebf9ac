import { useQueryClient } from '@tanstack/react-query';
import {
  AnalysisDocumentsForCustomerQuery,
  AnalysisMainPageQueryQuery,
  AnalysisPerAccountForTypeQuery,
  AnalysisPerCustomerForAccountQuery,
} from './analysis.generated.ts';

const operations = [
  AnalysisMainPageQueryQuery,
  AnalysisPerAccountForTypeQuery,
  AnalysisPerCustomerForAccountQuery,
  AnalysisDocumentsForCustomerQuery,
].map(({ name }) => name);

/** Asks anew for all figures on the screen: those of the way down must fit what is shown below them. */
export function useRefresh() {
  const client = useQueryClient();
  return () => client.invalidateQueries({ predicate: ({ queryKey }) => operations.includes(String(queryKey[0])) });
}
