import AnalysisPage from '../customers/analysis/AnalysisPage.tsx';
import type { PageTable } from '../ui/navigation.tsx';
import { useBackgroundWork } from './background.ts';
import { useIncoming } from './incoming.ts';

declare module '../ui/navigation.tsx' {
  interface PageTable {
    analysisHome: PageProps<{ afterSignIn?: boolean }>;
  }
}

/** The first page of people who come for the analysis alone. */
export default function AnalysisHomePage({ afterSignIn, close }: PageTable['analysisHome']) {
  useBackgroundWork({ afterSignIn });
  useIncoming();
  return <AnalysisPage isStandalone close={close} />;
}
