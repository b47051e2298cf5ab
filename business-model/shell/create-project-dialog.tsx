/*
 * Walks the user through two steps, picking a template and then naming the copy, before one API
 * call creates the project. Both steps write to a single form held by the dialog, so going back
 * and forth keeps what was entered. The shared action supplies the busy flag that blocks a second
 * submit and the error text shown under the fields, and the created project is handed to the
 * caller through its completion callback.
 */
import { Check, ChevronRight, X } from 'lucide-react';
import { useState } from 'react';
import { api } from '../api/api.ts';
import { builderText, displayModelTemplate } from '../domain/builder-locale.ts';
import type { ModelTemplate, ModelType, Project, Tenant } from '../domain/project.ts';
import { Button, Field, TextArea } from '../kit/controls.tsx';
import { ErrorLine } from '../kit/messages.tsx';
import { ModelIcon } from '../kit/model-icon.tsx';
import { untranslated } from '../kit/untranslated.ts';
import { useAction } from '../kit/use-action.ts';
import { useForm } from '../kit/use-form.ts';

/**
 * Compared with the trimmed length, so " a " counts as 1 and keeps the create button disabled,
 * while "ab" passes.
 */
const MIN_NAME_LENGTH = 2;

interface Props {
  tenant: Tenant;
  templates: ModelTemplate[];
  onClose: () => void;
  /**
   * Wired as the action's completion callback; the dialog does not close itself here, so the owner
   * has to take it down after a creation.
   */
  onCreated: (project: Project) => void;
}

export function CreateProjectDialog({ tenant, templates, onClose, onCreated }: Props) {
  // Selects the body, the title and the footer together; each footer holds the only buttons that
  // move to the other step.
  const [step, setStep] = useState<1 | 2>(1);
  // The preset model type lets step one be passed without a click. The key names matter: the
  // values are spread into the request as they stand, and the name goes out without the trim used
  // for its length check.
  const form = useForm({ name: '', description: '', modelType: 'experience_partner' as ModelType });
  const action = useAction('new project', tenant, '创建失败');
  const title = builderText(step === 1 ? '选择要复制的标准模型' : '命名客户模型实例');
  // The task is a function, so the form values are read when the action runs it. They are spread
  // after the tenant id, so a form field called tenantId would override the dialog's tenant.
  const create = () =>
    action.run({ task: () => api.createProject({ tenantId: tenant.id, ...form.values }), onDone: onCreated });

  return (
    <div className="dialog-backdrop" {...untranslated}>
      <section className="dialog" role="dialog" aria-modal="true">
        <header className="dialog-header">
          <div>
            <span className="eyebrow">{`${builderText('步骤')} ${step} / 2`}</span>
            <h2>{title}</h2>
          </div>
          <Button tone="icon" aria-label={builderText('关闭')} onClick={onClose}>
            <X size={18} />
          </Button>
        </header>
        {step === 1 ? (
          <TemplateChoice templates={templates} {...form.bind('modelType')} />
        ) : (
          <div className="dialog-form">
            <Field
              label={builderText('项目名称')}
              placeholder={builderText('例如：东南亚会员渠道')}
              autoFocus
              {...form.bind('name')}
            />
            <TextArea
              label={builderText('项目说明')}
              placeholder={builderText('简要描述项目的业务目标和使用场景')}
              rows={4}
              {...form.bind('description')}
            />
            <ErrorLine text={builderText(action.error)} />
          </div>
        )}
        {step === 1 ? (
          <footer className="dialog-footer">
            <Button onClick={onClose}>{builderText('取消')}</Button>
            <Button tone="primary" onClick={() => setStep(2)}>
              {builderText('继续配置')}
              <ChevronRight size={16} />
            </Button>
          </footer>
        ) : (
          <footer className="dialog-footer">
            <Button onClick={() => setStep(1)}>{builderText('上一步')}</Button>
            <Button
              tone="primary"
              disabled={action.busy || form.values.name.trim().length < MIN_NAME_LENGTH}
              onClick={create}
            >
              {builderText(action.busy ? '正在复制…' : '复制并创建')}
              <ChevronRight size={16} />
            </Button>
          </footer>
        )}
      </section>
    </div>
  );
}

/**
 * A controlled list: it keeps no choice of its own, and takes its value and change handler from
 * the form's modelType binding.
 */
function TemplateChoice(props: { templates: ModelTemplate[]; value: ModelType; onChange: (type: ModelType) => void }) {
  const { templates, value, onChange } = props;
  return (
    <div className="model-options">
      {templates.map((template) => {
        const { id, type, name, description } = displayModelTemplate(template);
        // Selection compares types while the key uses ids, so two templates of one type would both
        // appear chosen.
        const chosen = type === value;
        return (
          <button
            key={id}
            type="button"
            className={chosen ? 'model-option selected' : 'model-option'}
            onClick={() => onChange(type)}
          >
            <ModelIcon type={type} />
            <span className="model-option-text">
              <strong>{name}</strong>
              <small>{description}</small>
            </span>
            <span className="radio-mark">{chosen && <Check size={14} />}</span>
          </button>
        );
      })}
    </div>
  );
}
