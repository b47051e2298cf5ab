/*
 * Holds the Chinese wording for product statuses, evidence statuses and evidence types, shared by
 * the catalog's screens and its success messages.
 */
import type { EvidenceStatus, EvidenceType } from '../../../lib/evidence.ts';
import { labelOf } from '../../../lib/labels.ts';
import type { ProductStatus } from '../../../lib/products.ts';

/**
 * Record over ProductStatus makes the compiler demand a label for each status, so a status added
 * to the type won't build until it is worded here.
 */
const productStatusLabels: Record<ProductStatus, string> = {
  draft: '卡商草稿',
  submitted: '等待发布审核',
  published: '已进入精选池',
  paused: '已暂停',
};

const evidenceStatusLabels: Record<EvidenceStatus, string> = {
  submitted: '等待核验',
  verified: '已核验',
  rejected: '需补充',
  withdrawn: '已撤回',
};

export const evidenceTypes: Record<EvidenceType, { label: string; short: string }> = {
  fees: { label: '费率与限额', short: '费率' },
  capability: { label: '产品能力', short: '能力' },
  handoff: { label: '用户交接', short: '交接' },
};

export const productStatusLabel = (status: ProductStatus) => labelOf(productStatusLabels, status);
export const evidenceStatusLabel = (status: EvidenceStatus) => labelOf(evidenceStatusLabels, status);
