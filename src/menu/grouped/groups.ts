import { canBecome } from '../../documents/functionalities.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { type DocumentType, type DocumentTypePair, documentTypes, seesAnalysis, type User } from '../../session/user.ts';
import { compareTexts } from '../../text/strings.ts';
import { type Feature, featuresOf, type Group, groupColors, groupOf, hasAnyRight } from '../kinds.ts';

/** Documents from which others are made, and how. */
export interface SourceType {
  type: DocumentType;
  pair: DocumentTypePair;
}

/** One card of the menu: a document type, on its own or with the documents from which its own are made. */
export interface MenuItem {
  group: Group;
  type: DocumentType;
  features: Feature[];
  sources: SourceType[];
}

export interface MenuGroup {
  group: Group;
  items: MenuItem[];
}

/** The groups of the menu, made from the user's document types and the ways between them. */
export function menuGroups(user: User): MenuGroup[] {
  const types = documentTypes(user);
  const pairs = withoutNulls(user.documentTypePairs).filter((pair) => !isImpossible(pair, types));
  const fromOthers = itemsFromOthers(types, pairs);
  const items = [...itemsOnTheirOwn(types, pairs, fromOthers), ...fromOthers].sort(byCode);
  const groups = (Object.keys(groupColors) as Group[])
    .map((group) => ({ group, items: items.filter((item) => item.group === group) }))
    .filter((group) => group.items.length > 0);
  return seesAnalysis(user) ? [...groups, { group: 'Analysis', items: [] }] : groups;
}

function isImpossible({ fromId, toId, functionality }: DocumentTypePair, types: DocumentType[]): boolean {
  const [source, target] = [fromId, toId].map((wanted) => types.find(({ id }) => id === wanted));
  return !!source && !!target && !canBecome(source, target, functionality);
}

function itemsFromOthers(types: DocumentType[], pairs: DocumentTypePair[]): MenuItem[] {
  const items = new Map<string, MenuItem>();
  for (const pair of pairs) {
    const source = types.find(({ id }) => id === pair.fromId);
    const type = types.find(({ id }) => id === pair.toId);
    const group = type && groupOfPair(pair, type);
    if (!source || !group) continue;
    const key = `${pair.functionality} ${type.id}`;
    const item = items.get(key) ?? { group, type, features: featuresOf(type, pair.functionality), sources: [] };
    item.sources.push({ type: source, pair });
    items.set(key, item);
  }
  return [...items.values()];
}

function groupOfPair({ functionality }: DocumentTypePair, target: DocumentType) {
  if (functionality === 'PICKING') return 'Picking';
  return functionality === 'COPY' ? groupOf(target) : undefined;
}

/** A type that is already offered with its sources needs no second card. */
function itemsOnTheirOwn(types: DocumentType[], pairs: DocumentTypePair[], fromOthers: MenuItem[]): MenuItem[] {
  const isCopied = (type: DocumentType) => fromOthers.some((item) => item.type === type && item.sources[0]?.pair.functionality === 'COPY');
  const isTarget = (type: DocumentType) => pairs.some(({ toId }) => toId === type.id);
  return types.flatMap((type) => {
    const group = groupOf(type);
    if (!group || !hasAnyRight(type) || (type.create ? isCopied(type) : isTarget(type))) return [];
    return { group, type, features: featuresOf(type), sources: [] };
  });
}

const byCode = (one: MenuItem, other: MenuItem) => compareTexts(one.type.type ?? '', other.type.type ?? '');

/** The sources among which the user chooses on the card; without a choice, the card itself leads to the only one. */
export const choicesOf = ({ type, sources }: MenuItem) => (sources.length > 1 || type.create ? sources : []);
