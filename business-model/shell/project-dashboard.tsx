/*
 * Shows the tenant's projects as a searchable grid beneath a summary of counts, with two buttons
 * that start a new project. Search text is the only state; it narrows the cards and leaves the
 * metrics and the create card alone. Each card is given the template that matches its model type
 * and turns stored values into display text, falling back to raw values where a lookup finds
 * nothing.
 */
import { Activity, Box, Layers3, LayoutDashboard, Plus, Search } from 'lucide-react';
import { useState } from 'react';
import { displayProject, displayTemplate, localText } from '../domain/display-locale.ts';
import type { ModelTemplate, Project } from '../domain/project.ts';
import { entryOf } from '../domain/tables.ts';
import { Button } from '../kit/controls.tsx';
import { formatDate } from '../kit/format.ts';
import { Chip, Metric, type Tone } from '../kit/layout.tsx';
import { ModelIcon } from '../kit/model-icon.tsx';
import { untranslated } from '../kit/untranslated.ts';

interface Props {
  projects: Project[];
  templates: ModelTemplate[];
  onOpen: (project: Project) => void;
  onCreate: () => void;
}

/**
 * Searches the stored and the displayed wording together, so a project is found by either. Case is
 * ignored, and an empty query matches every project because each string includes ''. The parts are
 * joined by spaces, so with the name "Tea Shop" and the description "for members", the query "shop
 * for" matches too.
 */
function matchesQuery(project: Project, query: string): boolean {
  const shown = displayProject(project);
  const text = [project.name, project.description, shown.name, shown.description].join(' ');
  return text.toLowerCase().includes(query.toLowerCase());
}

export function ProjectDashboard({ projects, templates, onOpen, onCreate }: Props) {
  const [query, setQuery] = useState('');
  // Counts projects that have a manifest, whatever their status says, and is taken from the full
  // list rather than the search result.
  const generated = projects.filter((project) => project.manifest);

  // The phone's presentation picks out parts of this markup by tag, class and wording, such as the
  // page class on main, the hero's div and the metrics starting with 标准模板 or 运行状态. Renaming one of
  // these brings the part back on the phone.
  return (
    <main className="page">
      <section className="hero">
        <div>
          <span className="eyebrow">IXU 多租户模型工厂</span>
          <h1>选择模板，复制成自己的业务系统。</h1>
          <p>每个客户获得独立模型副本，可修改参数、加入定制规则与功能模块，再生成拥有独立数据、权限和 API 的后台。</p>
        </div>
        <Button tone="primary" className="large" onClick={onCreate}>
          <Plus size={18} />
          复制模型并创建
        </Button>
      </section>
      <section className="metrics">
        <Metric label="业务项目" value={String(projects.length)} note="当前租户" icon={Box} />
        <Metric label="已生成后台" value={String(generated.length)} note="可直接预览" icon={LayoutDashboard} />
        <Metric label="标准模板" value={String(templates.length)} note="可独立复制" icon={Layers3} />
        <Metric label="运行状态" value="正常" note="API 与编译器" icon={Activity} success />
      </section>
      <section className="section-header">
        <div>
          <h2>业务项目</h2>
          <p>每个模型实例保存模板快照、客户覆盖层和不可变发布版本。</p>
        </div>
        <label className="search">
          <Search size={16} />
          <input
            value={query}
            placeholder={localText('搜索项目', 'Search projects')}
            onChange={(event) => setQuery(event.target.value)}
          />
        </label>
      </section>
      <section className="project-grid">
        <button type="button" className="new-project-card" onClick={onCreate}>
          <Plus size={20} />
          <strong>创建新项目</strong>
          <small>从标准模板复制独立实例</small>
        </button>
        {projects
          .filter((project) => matchesQuery(project, query))
          .map((project) => (
            <ProjectCard
              key={project.id}
              project={project}
              template={templates.find((template) => template.type === project.modelType)}
              onOpen={() => onOpen(project)}
            />
          ))}
      </section>
    </main>
  );
}

/**
 * Keyed by the project's status type, so the compiler demands an entry here when a status is added
 * to that type.
 */
const statusChips: Record<Project['status'], { label: string; tone: Tone }> = {
  draft: { label: '草稿', tone: 'neutral' },
  validated: { label: '已生成', tone: 'ready' },
  published: { label: '已发布', tone: 'live' },
};

/**
 * The template is optional because the dashboard looks it up by model type and may find none; the
 * card still renders from the project alone.
 */
function ProjectCard(props: { project: Project; template?: ModelTemplate; onOpen: () => void }) {
  const { project, template, onOpen } = props;
  const { name, description } = displayProject(project);
  // Without an entry in the table, the chip shows the raw status and gets no tone.
  const status = entryOf(statusChips, project.status);
  // The fallback passed along is the template's short name, or the model type itself when there is
  // no template.
  const templateName = displayTemplate(project.modelType, template?.shortName ?? project.modelType);

  return (
    <button type="button" className="project-card" onClick={onOpen}>
      <div className="project-card-top">
        <ModelIcon type={project.modelType} />
        <Chip tone={status?.tone}>{status?.label ?? project.status}</Chip>
      </div>
      <h3 {...untranslated}>{name}</h3>
      <p {...untranslated}>{description || localText('尚未填写项目说明。', 'No project description yet.')}</p>
      <div className="project-meta">
        <span {...untranslated}>{`${templateName} · v${project.source.templateVersion}`}</span>
        <span>{`更新于 ${formatDate(project.updatedAt, 'shortDay')}`}</span>
      </div>
    </button>
  );
}
