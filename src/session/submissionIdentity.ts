/** Who finished a document, and in which company. It travels with the document, so that nobody else submits it later. */
export interface SubmissionIdentity {
  readonly applicationUserId: string;
  readonly companySettingsId: number;
}

interface Stamped {
  originApplicationUserId?: string | null;
  originCompanySettingsId?: number | null;
}

export class SubmissionIdentityMismatch extends Error {
  constructor() {
    super('Document submission identity does not match the active user.');
    this.name = 'SubmissionIdentityMismatch';
  }
}

export function submissionIdentity(
  userId: string | null | undefined,
  companySettingsId: number | null | undefined,
): SubmissionIdentity | undefined {
  const applicationUserId = userId?.trim();
  return applicationUserId && companySettingsId != null ? { applicationUserId, companySettingsId } : undefined;
}

/** Stamps a new document; one that was stamped before must bear the same stamp. */
export function withIdentity<T extends Stamped>(input: T, { applicationUserId, companySettingsId }: SubmissionIdentity): T {
  const user = input.originApplicationUserId?.trim() || undefined;
  const company = input.originCompanySettingsId ?? undefined;
  const isNew = user === undefined && company === undefined;
  if (!isNew && (user !== applicationUserId || company !== companySettingsId)) throw new SubmissionIdentityMismatch();
  return { ...input, originApplicationUserId: applicationUserId, originCompanySettingsId: companySettingsId };
}
