import { withoutNulls } from '../../server/withoutNulls.ts';
import { formatNumberAs } from '../../text/format.ts';
import type { TextKey } from '../../text/texts.ts';
import type { JobWork } from './jobs.ts';

export interface JobMaterial {
  id: number;
  name: string;
  unit: string;
}

export interface Usage {
  materialId: number;
  quantity: number;
  /** The quantity as it is being typed. */
  typed?: string;
}

/** The materials of a work, a line for each. Where nobody has counted them, the words that were written down. */
export function materialsText({ materialUsageDetails, materials }: Pick<JobWork, 'materialUsageDetails' | 'materials'>): string {
  const used = withoutNulls(materialUsageDetails);
  if (!used.length) return materials?.trim() ?? '';
  return used
    .map(({ materialName, quantity, unitOfMeasure }) =>
      `${materialName ?? ''}, ${formatNumberAs(quantity, '0.###')} ${unitOfMeasure ?? ''}`.trim(),
    )
    .join('\n');
}

/** The materials that a work has used: their names stay known when its group doesn't offer them any more. */
export const usedMaterials = ({ materialUsageDetails }: Pick<JobWork, 'materialUsageDetails'>): JobMaterial[] =>
  (materialUsageDetails ?? []).flatMap((usage) =>
    usage ? { id: usage.materialId, name: usage.materialName ?? `#${usage.materialId}`, unit: usage.unitOfMeasure ?? '' } : [],
  );

/** A material that is in both lists stands there as the newer one has it. */
export const withNewerMaterials = (known: readonly JobMaterial[], newer: readonly JobMaterial[]): JobMaterial[] => [
  ...new Map([...known, ...newer].map((material) => [material.id, material])).values(),
];

export const materialName = (id: number, materials: readonly JobMaterial[]): string => {
  const material = materials.find((known) => known.id === id);
  return material ? `${material.name}${material.unit && ` (${material.unit})`}` : `#${id}`;
};

/** Why these materials can't be saved. */
export function usageProblem(usages: readonly Usage[]): TextKey | undefined {
  if (new Set(usages.map(({ materialId }) => materialId)).size < usages.length) return 'material_is_there_twice';
  return usages.some(({ quantity }) => quantity <= 0) ? 'enter_a_positive_number' : undefined;
}
