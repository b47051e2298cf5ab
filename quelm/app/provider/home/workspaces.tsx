/*
 * Shows the provider's existing applications as cards, each with its stage, readiness and links
 * into the six work areas. The list and the loading flag come from the parent; nothing is fetched
 * here. Each link is built from a fixed path and the application's id, so the page it opens knows
 * which application to work on. With no applications, a placeholder tells loading apart from
 * having none.
 */
import { EmptyState, Facts, SectionHeading } from '../../../kit/blocks.tsx';
import { integrationModeLabels, type ProviderApplication } from '../../../lib/applications.ts';
import { initialOf, ordinalOf } from '../../../lib/format.ts';
import { labelOf } from '../../../lib/labels.ts';
import { forApplication } from '../../../lib/navigation.ts';

/**
 * Looked up through labelOf with the application's status, so the keys have to match the status
 * values that the service sends.
 */
const workspaceStageLabels = {
  submitted: '已提交',
  reviewing: '审核中',
  sandbox_ready: '沙盒就绪',
  approved: '正式通过',
};

/**
 * The order of the entries is the numbering on the cards, because each ordinal is made from the
 * index. Moving an entry renumbers the steps, and the key serves only as the React key.
 */
const workspaceLinks = [
  {
    key: 'organization',
    label: '组织与成员',
    detail: '建立角色、邀请与审批边界',
    path: '/quelm/provider/organization',
  },
  { key: 'adapter', label: '字段映射', detail: '把厂商字段映射为统一合约', path: '/quelm/provider/adapter-studio' },
  { key: 'sandbox', label: '沙盒验证', detail: '发送事件并检查影子账本', path: '/quelm/provider/sandbox' },
  { key: 'developer', label: '开发者上线', detail: '管理密钥、日志与上线清单', path: '/quelm/provider/developer' },
  { key: 'catalog', label: '产品目录', detail: '提交真实产品事实与费率', path: '/quelm/provider/catalog' },
  { key: 'evidence', label: '公开证据', detail: '补齐费率、能力与交接来源', path: '/quelm/provider/evidence' },
];

/**
 * One card for one application. Readiness is the figure stored with the application, not the one
 * the panel further down works out from the passport being typed, so the two can differ. The links
 * are plain anchors and are shown at each stage; the status changes just the chip.
 */
function WorkspaceCard({ application }: { application: ProviderApplication }) {
  return (
    <article className="card">
      <header className="record-header">
        <i className="avatar">{initialOf(application.brand)}</i>
        <div>
          <small>{application.applicationCode}</small>
          <h3>{application.brand}</h3>
        </div>
        <span className="chip">{labelOf(workspaceStageLabels, application.status)}</span>
      </header>
      <Facts
        items={[
          ['资料准备度', `${application.readiness}%`],
          ['接入方式', labelOf(integrationModeLabels, application.integrationMode)],
        ]}
      />
      <nav className="steps-down">
        {workspaceLinks.map(({ key, label, detail, path }, index) => (
          <a key={key} className="step" href={forApplication(path, application.id)}>
            <span className="eyebrow">{ordinalOf(index)}</span>
            <div>
              <strong>{label}</strong>
              <small>{detail}</small>
            </div>
            <b>→</b>
          </a>
        ))}
      </nav>
    </article>
  );
}

export function Workspaces({ applications, loading }: { applications: ProviderApplication[]; loading: boolean }) {
  // The list is tested before the loading flag. An application saved while the list is still being
  // read therefore shows its card at once, with the chip still saying 读取中. A list that could not
  // be read arrives as an empty array and gets the same text as having no projects.
  return (
    <section className="provider-resume stack">
      <SectionHeading
        eyebrow="YOUR PROVIDER WORKSPACES"
        title="继续已有项目。"
        text="每个项目都有独立组织、技术连接、产品目录和审核记录。"
      >
        <span className="chip plain">{loading ? '读取中' : `${applications.length} 个项目`}</span>
      </SectionHeading>
      {applications.length > 0 ? (
        <div className="columns">
          {applications.map((application) => (
            <WorkspaceCard key={application.id} application={application} />
          ))}
        </div>
      ) : (
        <EmptyState
          className="provider-resume-empty"
          mark="01"
          title={loading ? '正在读取你的卡商项目' : '还没有卡商项目'}
          text={loading ? '身份验证完成后会显示可访问的项目。' : '填写下面的能力护照，几分钟内建立第一个工作空间。'}
        />
      )}
    </section>
  );
}
