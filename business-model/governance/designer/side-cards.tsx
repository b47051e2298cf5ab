/*
 * Provides the read-only cards around the parameter form: the model's guardrails, a
 * before-and-after list of unsaved changes, and the stages the model has reached. They are plain
 * functions of their props, so the change list follows the draft on each render.
 */
import { ShieldCheck } from 'lucide-react';
import type { ConfigValue } from '../../domain/project.ts';
import { Card, RecordRow } from '../../kit/layout.tsx';
import { Remark } from '../shared/blocks.tsx';
import type { PlanDraft } from './use-plan-draft.ts';

export function Guardrails({ guardrails }: { guardrails: readonly string[] }) {
  return (
    <Card title="模型强制护栏">
      <ul className="check-list">
        {guardrails.map((guardrail) => (
          <li key={guardrail}>
            <ShieldCheck size={14} />
            {guardrail}
          </li>
        ))}
      </ul>
    </Card>
  );
}

/**
 * Booleans are tested first so that false reads as switched off. Only null and undefined count as
 * not set: 0 is printed as "0".
 */
function formatModelValue(value: ConfigValue | undefined): string {
  if (typeof value === 'boolean') return value ? '启用' : '关闭';
  return String(value ?? '未设置');
}

/**
 * A difference carries just the field's key, so the label is looked up, and the key itself is
 * shown if no field matches. Rows are keyed by place because a key may occur twice.
 */
export function ChangePreview({ draft: { differences, fields } }: { draft: PlanDraft }) {
  return (
    <Card title="变更冻结预览" className="change-preview">
      <div className="records">
        {differences.length === 0 && <Remark>当前草稿与已编译 Model Spec 一致。</Remark>}
        {differences.map(({ fieldKey, before, after }, place) => (
          <RecordRow key={place} title={fields.find(({ key }) => key === fieldKey)?.label ?? fieldKey}>
            <span>{`${formatModelValue(before)} → ${formatModelValue(after)}`}</span>
          </RecordRow>
        ))}
      </div>
    </Card>
  );
}

const COMMON_STAGES = ['参数 Schema', '不可变版本', '预算预检', '双审治理'];

/**
 * The common stages are marked done for every model; `orderSandbox` decides the last one alone.
 * Labels serve as React keys, so each must stay distinct.
 */
export function Maturity({ orderSandbox }: { orderSandbox: boolean }) {
  const stages = [
    ...COMMON_STAGES.map((label) => ({ label, done: true, note: '已接入' })),
    { label: '订单级试算', done: orderSandbox, note: orderSandbox ? '核心算子沙箱已接入' : '待接入模型执行器' },
  ];
  return (
    <Card title="制度执行成熟度">
      {stages.map(({ label, done, note }, index) => (
        <div key={label} className={done ? 'maturity-step done' : 'maturity-step'}>
          <span className="step-marker">{index + 1}</span>
          <strong>{label}</strong>
          <small>{note}</small>
        </div>
      ))}
    </Card>
  );
}
