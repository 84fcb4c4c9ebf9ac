import { canBecome } from '../../documents/functionalities.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { type DocumentType, type DocumentTypeLink, documentTypes, type User } from '../../session/user.ts';
import { canCreate, type Feature, featuresOf, type Group, groupOf, hasAnyRight } from '../kinds.ts';

/** A way from documents of some types to documents of others; a type on its own leads to itself. */
export interface FlowEntry {
  group: Group;
  from: DocumentType[];
  to: DocumentType[];
  link?: DocumentTypeLink;
}

export interface FlowGroup {
  group: Group;
  entries: FlowEntry[];
}

/** The menu of the new document flow: groups and entries in the order in which they first appear. */
export function flowGroups(user: User): FlowGroup[] {
  const groups = new Map<Group, FlowEntry[]>();
  for (const entry of [...entriesOfTypes(user), ...entriesOfLinks(user)]) {
    groups.set(entry.group, [...(groups.get(entry.group) ?? []), entry]);
  }
  return [...groups].map(([group, entries]) => ({ group, entries }));
}

const entriesOfTypes = (user: User): FlowEntry[] =>
  documentTypes(user).flatMap((type) => {
    const group = groupOf(type);
    return group && hasAnyRight(type) ? { group, from: [type], to: [type] } : [];
  });

function entriesOfLinks(user: User): FlowEntry[] {
  const types = documentTypes(user);
  const named = (references: DocumentTypeLink['linkFrom']) =>
    references?.flatMap((reference) => types.find(({ id }) => id === reference?.id) ?? []) ?? [];
  const links = withoutNulls(user.documentTypeLinks);
  return links.flatMap((link) => {
    const to = named(link.linkTo);
    const leadsOn = (source: DocumentType) => !to.length || to.some((target) => canBecome(source, target, link.functionality));
    const from = named(link.linkFrom).filter(leadsOn);
    const group = link.functionality === 'PICKING' ? 'Picking' : to[0] && groupOf(to[0]);
    return group && from.length ? { group, from, to, link } : [];
  });
}

/** Each feature with those of the entry's documents that offer it. */
export function featuresOfEntry({ to, link }: FlowEntry): Map<Feature, DocumentType[]> {
  const features = new Map<Feature, DocumentType[]>();
  for (const type of to) {
    for (const feature of featuresOf(type, link?.functionality)) features.set(feature, [...(features.get(feature) ?? []), type]);
  }
  return features;
}

/** Whether the entry is a type on its own: a new document there is made from no other one. */
export const isOnItsOwn = ({ from, to }: FlowEntry) => from.length === 1 && to.length === 1 && from[0]?.id === to[0]?.id;

export const leadsToNew = (entry: FlowEntry) => entry.to.some(isOnItsOwn(entry) ? canCreate : ({ create }) => create);
