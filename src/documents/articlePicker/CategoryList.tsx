import type { ReactNode } from 'react';
import { THeSetItemCategPagedQuery } from '../../articles/articles.generated.ts';
import { codebookRows } from '../../codebooks/codebookQuery.ts';
import type { DocumentType } from '../../session/user.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { SearchPage } from '../../ui/lists/SearchPage.tsx';
import { SquareListItem } from '../../ui/rows/ListItem.tsx';
import { ListItemBodyText, ListItemHeaderText } from '../../ui/rows/textBlocks.tsx';

export interface Category {
  acClassif: string | null;
  acName: string | null;
}

interface CategoryListProps {
  type: DocumentType;
  chosen: Category | undefined;
  strip?: ReactNode;
  onChoose: (category: Category) => unknown;
  /** The articles of all categories, where they don't stand beside this list anyway. */
  onSkip?: () => unknown;
  onClear?: () => unknown;
}

/** The categories of articles that a document can take. */
export const CategoryList = ({ type, chosen, strip, onChoose, onSkip, onClear }: CategoryListProps) => (
  <SearchPage
    data-testid="category-picker-on-articles"
    title={byKey('classification_selection')}
    hint={byKey('name_or_code')}
    strip={strip}
    restoresSearch
    tiles
    rows={codebookRows(
      THeSetItemCategPagedQuery,
      {
        acFieldsAContains: type.articleSearchShowOnlyWhereAcFieldsAIs ?? '',
        acSetOfItem: type.articleSearchShowOnlyWhereAcSetOfItemIs ?? '',
      },
      type,
    )}
    onClear={onClear}
    bottom={onSkip && <BigMaterialButton text={byKey('continue_without_classification')} onClick={onSkip} />}
  >
    {(category) => (
      <SquareListItem
        data-testid={category.acClassif ?? ' - '}
        selected={category.acClassif === chosen?.acClassif}
        onClick={() => onChoose(category)}
        header={<ListItemHeaderText text={category.acName ?? ' - '} textAlign="center" />}
        body={<ListItemBodyText text={category.acClassif ?? ' - '} label={byKey('code')} textAlign="center" />}
      />
    )}
  </SearchPage>
);
