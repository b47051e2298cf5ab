/*
 * Lets a user edit the parameters of a project's model and, on the same page, govern the versions
 * frozen from them. The draft hook owns the edited configuration, its issues and its differences
 * from the saved one; the sections, cards and footer all read that one draft. Each edit goes back
 * through `setConfig`, which refreshes visibility, validation, the payout ceiling and the change
 * preview together. The lifecycle panel below receives the same ceiling and a flag telling whether
 * the configuration is clean, so edits must be saved before a version can be frozen.
 */
import { Layers3 } from 'lucide-react';
import type { PanelProps } from '../../back-office/panel-props.ts';
import {
  groupPlanFields,
  isModelFieldShown,
  type PlanFieldIssue,
  type PlanFieldSection,
  payoutRateCeiling,
} from '../../domain/model-plan-schema.ts';
import { type ModelPlanSchema, modelPlanDesignerSchemas } from '../../domain/model-plan-schemas.ts';
import type { Project } from '../../domain/project.ts';
import { entryOf } from '../../domain/tables.ts';
import { Chip, Metric } from '../../kit/layout.tsx';
import { EmptyState, Messages } from '../../kit/messages.tsx';
import { ModelPolicyLifecycle } from '../policy/model-policy-lifecycle.tsx';
import { hasOrderSandbox } from '../sandbox/execution-profile.ts';
import { ActionButton, NumberedPanel } from '../shared/blocks.tsx';
import { GovernanceHeading } from '../shared/pipeline.tsx';
import { SchemaPlanField } from './schema-plan-field.tsx';
import { ChangePreview, Guardrails, Maturity } from './side-cards.tsx';
import { type PlanDraft, usePlanDraft } from './use-plan-draft.ts';

type Props = Pick<PanelProps, 'project' | 'onUpdate'>;

/** Edits a model's parameters. Saving recompiles the back office; it never activates a settlement plan. */
export function ModelPlanDesigner({ project, onUpdate }: Props) {
  // The lookup sits in its own component because hooks may not follow an early return: Designer,
  // which calls usePlanDraft, is mounted only once a schema has been found.
  const schema = entryOf(modelPlanDesignerSchemas, project.modelType);
  if (!schema) return <EmptyState>当前模型类型还没有制度 Schema。</EmptyState>;
  return <Designer schema={schema} project={project} onUpdate={onUpdate} />;
}

function Designer({ schema, project, onUpdate }: Props & { schema: ModelPlanSchema }) {
  // The lifecycle is told the configuration is clean only when there are no differences and no
  // request is running. Without the busy test, a version could be frozen in the middle of a save
  // and compile.
  const draft = usePlanDraft(project, onUpdate);
  const sections = groupPlanFields(schema, draft.fields);
  // Worked out from the draft, not the saved configuration, so the figure moves while the user
  // types. The lifecycle gets the same number as `directPayoutPercent`.
  const ceiling = payoutRateCeiling(schema, draft.config, draft.fields);
  const { moduleSchemaVersion, version, engineVersion } = project.templateSnapshot;
  return (
    <div className="stack governance">
      <GovernanceHeading kicker="五模型统一制度 Schema" icon={Layers3} title={schema.title} text={schema.purpose}>
        {schema.executionStatus === 'operational' ? (
          <Chip tone="live">正式执行器已接入</Chip>
        ) : (
          <Chip tone="ready">制度 Schema 已就绪</Chip>
        )}
      </GovernanceHeading>
      <Messages of={draft.action} />
      <div className="metrics">
        <Metric label="配置字段" value={draft.fields.length} note={`${sections.length} 个业务分组`} />
        <Metric label="直接比例上限合计" value={`${ceiling.toFixed(2)}%`} note="不等同于实际拨出率" />
        <Metric label="待保存变更" value={draft.differences.length} note={`当前项目修订 ${project.draftRevision}`} />
        <Metric label="Schema / Engine" value={moduleSchemaVersion.split('@')[1] ?? version} note={engineVersion} />
      </div>
      {sections.map((section, index) => (
        <FieldSection key={section.id} number={index + 1} section={section} draft={draft} />
      ))}
      <Guardrails guardrails={schema.guardrails} />
      <ChangePreview draft={draft} />
      <Maturity orderSandbox={hasOrderSandbox(project.modelType)} />
      <ModelPolicyLifecycle
        project={project}
        schemaTitle={schema.title}
        directPayoutPercent={ceiling}
        configClean={draft.differences.length === 0 && !draft.action.busy}
      />
      <DraftFooter project={project} draft={draft} />
    </div>
  );
}

/**
 * Visibility is tested against the draft, so changing one field can show or hide another at once.
 * Hiding a field does not remove its value from the configuration. Edits use the updater form of
 * `setConfig`, so each builds on the latest configuration and not on the one this render saw.
 */
function FieldSection({ number, section, draft }: { number: number; section: PlanFieldSection; draft: PlanDraft }) {
  // A custom field may repeat a key, so a field is known by its place among all, shown or not.
  const shown = [...section.fields.entries()].filter(([, field]) => isModelFieldShown(field, draft.config));
  // Places were assigned before filtering: if the second of three fields is hidden, the others
  // keep the keys 0 and 2, and React does not mix up their inputs when it returns.
  return (
    <NumberedPanel number={String(number).padStart(2, '0')} title={section.title} caption={section.description}>
      {shown.map(([place, field]) => (
        <SchemaPlanField
          key={place}
          field={field}
          value={entryOf(draft.config, field.key)}
          issue={draft.issues.find(({ fieldKey }) => fieldKey === field.key)?.message}
          onChange={(value) => draft.setConfig((config) => ({ ...config, [field.key]: value }))}
        />
      ))}
    </NumberedPanel>
  );
}

/**
 * Shows the first issue in full and counts the rest: three issues give the first message followed
 * by a note of 2 more. An empty list means the draft passed.
 */
function verdictOf([first, ...others]: PlanFieldIssue[]): string {
  if (!first) return 'Schema 校验通过';
  return others.length > 0 ? `${first.message}，另有 ${others.length} 项` : first.message;
}

/**
 * Undo returns to the saved `project.config`, while the template button loads the defaults of the
 * template snapshot. Both change just the draft, so restored defaults still have to be saved.
 * Saving needs a draft without issues that differs from the saved configuration.
 */
function DraftFooter({ project, draft }: { project: Project; draft: PlanDraft }) {
  const { action, issues, differences, setConfig } = draft;
  return (
    <footer className={differences.length > 0 ? 'card draft-footer changed' : 'card draft-footer'}>
      <strong className={issues.length > 0 ? 'invalid' : 'valid'}>{verdictOf(issues)}</strong>
      <small>保存只更新当前租户的模型草稿并重新编译后台，不会产生收益或激活结算制度。</small>
      <div className="actions">
        <ActionButton
          action={action}
          label="撤销变更"
          disabled={differences.length === 0}
          onClick={() => setConfig(project.config)}
        />
        <ActionButton
          action={action}
          label="恢复标准模板"
          onClick={() => setConfig(project.templateSnapshot.defaults)}
        />
        <ActionButton
          action={action}
          tone="primary"
          label="保存草稿并编译"
          progress={['save', '保存中…']}
          disabled={!draft.savable}
          onClick={draft.saveDraft}
        />
      </div>
    </footer>
  );
}
