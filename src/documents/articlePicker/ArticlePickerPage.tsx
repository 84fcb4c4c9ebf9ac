import type { Article } from '../../articles/article.ts';
import type { ScannedCode } from '../../scanning/codes/symbologies.ts';
import { useScans } from '../../scanning/scans.ts';
import { useUser } from '../../session/session.ts';
import type { PageTable } from '../../ui/navigation.tsx';
import { withPackageQuantities } from '../arbitraryFields/lineValues.ts';
import type { ArticleListProps } from './ArticleList.tsx';
import { ArticlePicker } from './ArticlePicker.tsx';
import { buyerOf } from './listedArticles.ts';
import { scannedArticle } from './scannedArticle.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    articlePicker: PageProps<ArticlePickerProps, PickedArticle>;
  }
}

export type ArticlePickerProps = Omit<ArticleListProps, 'autoFocus' | 'onPick' | 'onScan'>;

export interface PickedArticle {
  article: Article;
  /** What a scanned code says, or else the document type. */
  quantity?: number;
  isScanned?: boolean;
}

/** The user chooses an article for a document, or scans it. */
export default function ArticlePickerPage({ close, ...props }: PageTable['articlePicker']) {
  const { type, draft, warehouse = type.warehouseName ?? '' } = props;
  const company = useUser()?.companySettings;

  const pick = async (picked: Article) => {
    const [article = picked] = await withPackageQuantities([picked], type);
    close({ article });
  };
  const takeScan = async (code: ScannedCode) => {
    const picked = await scannedArticle(code, { type, company, draft, warehouse, customer: buyerOf(props) });
    if (picked) close(picked);
  };
  useScans((text, symbology) => takeScan({ text, symbology }));
  return <ArticlePicker {...props} autoFocus onPick={pick} onScan={takeScan} />;
}
