import { useQueryClient } from '@tanstack/react-query';
import { failureText } from '../../server/failure.ts';
import { showSnackBar } from '../../ui/dialogs/messages.tsx';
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
  return async () => {
    try {
      await client.invalidateQueries({ predicate: ({ queryKey }) => operations.includes(String(queryKey[0])) }, { throwOnError: true });
    } catch (error) {
      // The old figures stay, and must not pass for new ones.
      showSnackBar(failureText(error), { danger: true });
    }
  };
}
