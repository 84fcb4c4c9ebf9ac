import { useRef } from 'react';
import { payingSubject } from '../../customers/customer.ts';
import { MasterDetail, type MasterDetailController } from '../../ui/frames/MasterDetail.tsx';
import { ArticleList, type ArticleListProps } from './ArticleList.tsx';
import { chosenCategory } from './articleFilters.ts';
import { type Category, CategoryList } from './CategoryList.tsx';
import { buyerOf } from './listedArticles.ts';

/** Articles to choose from, behind their categories where the document type wants it. It fills its place: a page, or a pane beside the document. */
export function ArticlePicker(props: ArticleListProps) {
  const { type } = props;
  const frame = useRef<MasterDetailController<Category>>(null);
  // Beside a document, its customer and warehouse may change: then the filters start anew with them.
  const start = [payingSubject(buyerOf(props)), props.warehouse].join(' ');
  if (!type.articleSearchAllowSearchingByClassification) return <ArticleList key={start} {...props} />;
  return (
    <MasterDetail<Category>
      ref={frame}
      side="narrow"
      memoryCacheKey={chosenCategory}
      master={(choose, chosen, isTablet) => (
        <CategoryList
          type={type}
          chosen={chosen}
          strip={!isTablet && props.strip}
          onChoose={choose}
          onSkip={isTablet ? undefined : () => choose({ acClassif: '', acName: '' })}
          onClear={isTablet ? () => frame.current?.goToMaster() : undefined}
        />
      )}
      detail={(category) => <ArticleList key={start} {...props} category={category} />}
    />
  );
}
