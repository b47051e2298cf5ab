/*
 * Lays out the configuration page of one project: the step rail, the parameter, requirement and
 * customization cards, a preview of the resulting model, and the save button. One `useBuilder`
 * call at the top supplies the configuration, the server calls and the error text to the cards
 * below. An edit in any card therefore shows at once in the preview, while the project itself
 * changes through `onUpdate`.
 */
import { Check, Clock3, Rocket } from 'lucide-react';
import { builderText, displayModelField, displayModelTemplate } from '../domain/builder-locale.ts';
import { localText } from '../domain/display-locale.ts';
import { isModelFieldShown } from '../domain/model-plan-schema.ts';
import type { ModelConfig, ModelTemplate, Project } from '../domain/project.ts';
import { Button } from '../kit/controls.tsx';
import { Card } from '../kit/layout.tsx';
import { ErrorLine } from '../kit/messages.tsx';
import { ModelIcon } from '../kit/model-icon.tsx';
import { untranslated } from '../kit/untranslated.ts';
import { CustomizationCard } from './customization-card.tsx';
import { DynamicField } from './dynamic-field.tsx';
import { RequirementCard } from './requirement-card.tsx';
import { type Builder, type BuilderInputs, useBuilder } from './use-builder.ts';

const STEPS = ['基础信息', '模型参数', '系统模块', '校验与生成'];
/**
 * A zero-based index, fixed because this page is the second step. Step 0 gets a check mark, step 1
 * shows "2" and is active, and the last two show "3" and "4" without the active class. The header
 * text states the step number separately and must agree with it.
 */
const CURRENT_STEP = 1;

/**
 * Just the three texts the page displays, so that the fallback for a missing template need not be
 * a full `ModelTemplate`.
 */
type TemplateTexts = Pick<ModelTemplate, 'name' | 'description' | 'shortName'>;

export function ModelBuilder({ template, ...inputs }: BuilderInputs & { template?: ModelTemplate }) {
  const { project } = inputs;
  const { modelType, source } = project;
  // Call this once per page. A second call inside a card would create a separate configuration and
  // error, and its edits would not reach the preview or the save button.
  const builder = useBuilder(inputs);
  // The template may be absent; the model type then stands in for both names and the description
  // is blank.
  const texts = template ? displayModelTemplate(template) : { name: modelType, description: '', shortName: modelType };
  const origin = `${builderText('源模板')} ${source.templateId} · v${source.templateVersion}`;

  return (
    <main className="builder-layout" {...untranslated}>
      <StepRail modelType={modelType} texts={texts} />
      <section className="builder-main">
        <header className="builder-header">
          <span className="eyebrow">{builderText('模型配置 · 第 2 步')}</span>
          <h1>{localText(`配置${texts.shortName}参数`, `Configure ${texts.shortName} parameters`)}</h1>
          <p>{origin + builderText('；修改只作用于当前模型副本。')}</p>
          <span className="badge">
            <Clock3 size={14} />
            {builderText('本地持久化已启用')}
          </span>
        </header>
        <ParameterCard project={project} builder={builder} />
        <RequirementCard builder={builder} />
        <CustomizationCard customizations={project.customizations} builder={builder} />
        <PreviewCard modelType={modelType} shortName={texts.shortName} config={builder.config} />
        <ErrorLine text={builderText(builder.error)} />
        <footer className="builder-footer">
          <Button tone="primary" className="large" disabled={builder.saving} onClick={builder.save}>
            <Rocket size={18} />
            {builderText(builder.saving ? '正在编译…' : '保存并生成预览')}
          </Button>
        </footer>
      </section>
    </main>
  );
}

function StepRail({ modelType, texts }: { modelType: string; texts: TemplateTexts }) {
  return (
    <aside className="builder-rail">
      <ModelIcon type={modelType} />
      <div>
        <h2>{texts.name}</h2>
        <p>{texts.description}</p>
      </div>
      <ol className="steps">
        {STEPS.map((step, index) => (
          <li key={step} className={index <= CURRENT_STEP ? 'active' : undefined}>
            <span className="step-mark">{index < CURRENT_STEP ? <Check size={14} /> : index + 1}</span>
            <span>{builderText(step)}</span>
          </li>
        ))}
      </ol>
    </aside>
  );
}

function ParameterCard({ project, builder }: { project: Project; builder: Builder }) {
  const { templateSnapshot, customizations } = project;
  // The fields come from the snapshot stored in the project and not from the `template` prop, so
  // the form matches the version this project was made from.
  const standardFields = templateSnapshot.fields.map((field) => displayModelField(templateSnapshot, field));
  // A custom key may repeat another, so a field is known by its place.
  const fields = [...standardFields, ...customizations.customFields].map((field, place) => ({ field, place }));

  // Places are given before the filter, so showing or hiding a field does not shift the keys of
  // those after it. With three standard and two custom fields, the custom ones keep 3 and 4 even
  // when field 1 is hidden. The filter reads the live configuration, so editing one parameter can
  // reveal another at once. Hiding a field leaves its value in the configuration.
  return (
    <Card title={builderText('核心计算参数')} caption={builderText('所有比例均以有效业务业绩为基数。')}>
      <div className="dynamic-fields">
        {fields
          .filter(({ field }) => isModelFieldShown(field, builder.config))
          .map(({ field, place }) => (
            <DynamicField
              key={place}
              field={field}
              value={builder.config[field.key]}
              onChange={(value) => builder.changeConfig({ [field.key]: value })}
            />
          ))}
      </div>
    </Card>
  );
}

/**
 * Prints the local configuration, unsaved edits included, and also the values of parameters that
 * the form currently hides.
 */
function PreviewCard({ modelType, shortName, config }: { modelType: string; shortName: string; config: ModelConfig }) {
  // The texts serve as React keys as well, so no two entries may be the same.
  const contents = [
    builderText('6 个后台功能模块'),
    builderText('动态菜单与权限'),
    ` ${shortName} ${builderText('专属页面')}`,
    builderText('业务 API 与审计资源'),
  ];
  return (
    <Card title={builderText('后台预览将包含')}>
      <ul className="check-list">
        {contents.map((item) => (
          <li key={item}>
            <Check size={14} />
            {item}
          </li>
        ))}
      </ul>
      <span className="eyebrow">MODEL SPEC</span>
      <pre className="model-spec">{JSON.stringify({ type: modelType, ...config }, null, 2)}</pre>
    </Card>
  );
}
