import { fileFromApi } from '../../server/api.ts';
import { isSilence } from '../../server/failure.ts';
import type { TMnFileFragmentFragment } from '../../server/types.generated.ts';
import type { DocumentType } from '../../session/user.ts';
import type { FileContent } from '../fileContent.ts';

/** A file of a document, as it will be after the next save. */
export interface DocumentFile {
  /** By it the app finds the file, also before the server has given it a number. */
  readonly id: string;
  /** The server's number. */
  anQid?: number;
  name: string;
  /** In bytes, as the server has it. */
  size?: number | null;
  /** When its content was last changed, as the server says it; nothing for what was sent since. */
  changed?: string | null;
  /** The clerk who added it. */
  anUserIns?: number | null;
  /** Content that the server doesn't have yet: that of a new file, or what replaces the old one. */
  content?: File;
  isRemoved?: boolean;
  isSaving?: boolean;
  /** Why it wasn't saved. */
  problem?: string;
  /** Content that was sent without an answer: the server may have it. */
  sent?: File;
}

export const newFile = (file: File, owner?: number | null): DocumentFile => ({
  id: crypto.randomUUID(),
  name: file.name,
  anUserIns: owner,
  content: file,
});

/** A file as the server describes it. */
export type ServerFile = Pick<TMnFileFragmentFragment, 'anQid' | 'acFileName' | 'anFileSize' | 'anUserIns'> &
  Partial<Pick<TMnFileFragmentFragment, 'adTimeChg'>>;

export const fileOf = ({ anQid, acFileName, anFileSize, adTimeChg, anUserIns }: ServerFile): DocumentFile => ({
  id: crypto.randomUUID(),
  anQid,
  name: acFileName ?? '',
  size: anFileSize,
  changed: adTimeChg,
  anUserIns,
});

/** Whether the server still lacks the file, its new content, or that it was removed. */
export const isUnsent = ({ content, isRemoved }: DocumentFile) => !!content || !!isRemoved;

/** The file with another content, which is still to be sent. */
export const withContent = (file: DocumentFile, content: File): DocumentFile => ({
  ...file,
  name: content.name,
  content,
  isRemoved: false,
  problem: undefined,
});

/** Removes a file, or takes that back. One that the server can't have is gone at once. */
export const withRemovalTurned = (files: readonly DocumentFile[], id: string): DocumentFile[] =>
  files.flatMap((file) => {
    if (file.id !== id) return file;
    return file.anQid || file.isSaving || file.sent ? { ...file, isRemoved: !file.isRemoved, problem: undefined } : [];
  });

/** The server has taken a file over as it was `sent`. What has replaced it meanwhile is still to be sent. */
export function withUpload(file: DocumentFile, sent: DocumentFile, answer: ServerFile): DocumentFile {
  const isNewer = file.content !== sent.content;
  const { id, name, size, ...known } = fileOf(answer);
  return { ...file, ...known, sent: undefined, problem: undefined, ...(!isNewer && { name, size, content: undefined }) };
}

/** Files that were sent without an answer, and which the server turns out to have. */
export function withFound(files: readonly DocumentFile[], onServer: readonly ServerFile[]): DocumentFile[] {
  const known = new Set(files.map(({ anQid }) => anQid));
  return files.map((file) => {
    const { sent } = file;
    if (!sent || file.anQid) return file;
    const same = onServer.find((each) => !known.has(each.anQid) && each.acFileName === sent.name && each.anFileSize === sent.size);
    if (!same) return { ...file, sent: undefined };
    known.add(same.anQid);
    return withUpload(file, { ...file, content: sent }, same);
  });
}

/** The files as the server has them now, and what the user has done to some since it was asked: `before` are those of then. */
export function withServerFiles(
  files: readonly DocumentFile[],
  before: readonly DocumentFile[],
  onServer: readonly ServerFile[],
): DocumentFile[] {
  const changed = files.filter((file) => !before.includes(file));
  const deleted = before.filter(({ id }) => !files.some((file) => file.id === id));
  const others = onServer.filter(({ anQid }) => ![...changed, ...deleted].some((file) => file.anQid === anQid));
  return [...others.map(fileOf), ...changed];
}

/** The user's rights to a document's files. Some users may replace and remove only their own; without a number in the ERP they own none. */
export function fileRights(type: Pick<DocumentType, 'update' | 'delete' | 'allowDMSCRUDOnlyForUsersFiles'>, me: number | null | undefined) {
  const isOwn = ({ anUserIns }: DocumentFile) => !!type.allowDMSCRUDOnlyForUsersFiles && !!me && anUserIns === me;
  return {
    mayReplace: (file: DocumentFile) => !file.anQid || !!type.update || isOwn(file),
    mayRemove: (file: DocumentFile) => !file.anQid || !!type.delete || isOwn(file),
  };
}

/** The end of a file's name, by which everybody knows what it is. */
export const extensionOf = (name: string) => name.slice(name.lastIndexOf('.') + 1).toLowerCase();

const pictures = new Set(['jpg', 'jpeg', 'png', 'gif', 'webp', 'bmp', 'wbmp', 'jfif', 'tiff', 'svg']);
export const isPictureFile = (name: string) => pictures.has(extensionOf(name));
export const isOffice = (name: string) => ['docx', 'xlsx', 'pptx'].includes(extensionOf(name));

/** By this order people recognise a document: its e-invoice says most. */
const kinds = [
  (name: string) => extensionOf(name) === 'xml',
  (name: string) => extensionOf(name) === 'pdf',
  isPictureFile,
  isOffice,
  () => true,
];

/** The file that shows best what a document is. */
export const mainFile = <File extends Pick<DocumentFile, 'name'>>(files: readonly File[]): File | undefined =>
  kinds.flatMap((fits) => files.find(({ name }) => fits(name)) ?? [])[0];

/** The content of a file now, from the device or the server. Give `load` the size of the place where a picture is shown. */
export const contentOf = ({ anQid, content, name }: DocumentFile): FileContent => ({
  name,
  async load(size) {
    if (content) return content;
    if (!anQid) throw new Error('A file lies on the device or on the server');
    // The file may have been replaced since the browser has kept it.
    const request = { cache: 'no-cache' } as const;
    const picture = (size: { width: number | 'null'; height: number | 'null' }) =>
      fileFromApi('TMnFiles/Image', { anQid, ...size }, request);
    if (size && isPictureFile(name)) return picture(size);
    return fileFromApi('TMnFiles/File', { anQid }, request).catch((failure) => {
      // Some pictures the server gives as such only.
      if (isSilence(failure) || !isPictureFile(name)) throw failure;
      return picture({ width: 'null', height: 'null' });
    });
  },
});
