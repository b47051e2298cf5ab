/*
 * Offers three plain panels: a table with the declared columns and no rows, a frame for a tree
 * without data, and a list of the model's configuration values. They are functions of their props
 * alone, with no state and no requests. RuntimePage reaches them under the names table, tree and
 * settings.
 */
import { GitBranch } from 'lucide-react';
import { labelConfig } from '../domain/config-labels.ts';
import { Button } from '../kit/controls.tsx';
import { Table } from '../kit/layout.tsx';
import { EmptyState } from '../kit/messages.tsx';
import type { PanelProps } from './panel-props.ts';

// Pages without a panel of their own show what the manifest declares, and never made-up records.

export function GeneratedTable({ page }: Pick<PanelProps, 'page'>) {
  // Only the labels matter: with no rows there is no cell to fill, so cell returns null. A page
  // that declares no columns gives an empty list.
  const columns = (page.columns ?? []).map(({ label }) => ({ label, cell: () => null }));
  return (
    <section className="card">
      <div className="toolbar">
        <span className="badge">声明式页面 Schema</span>
      </div>
      <Table
        columns={columns}
        rows={[]}
        rowKey={String}
        empty="该页面尚未绑定专属数据资源；系统不会生成示例业务记录。"
      />
    </section>
  );
}

export function TreePreview({ page }: Pick<PanelProps, 'page'>) {
  return (
    <section className="card">
      <div className="toolbar">
        <strong>
          <GitBranch size={16} />
          {page.title}
        </strong>
        <Button>−</Button>
        <Button>+</Button>
      </div>
      <div className="tree-canvas">
        <EmptyState>该自定义关系树页面尚未绑定关系数据源。</EmptyState>
      </div>
    </section>
  );
}

/**
 * Lists the configuration in the object's own key order. A key with the letters 'rate' anywhere,
 * in any case, gets a percent sign after the value as stored: for a key such as directRate, 10
 * shows as 10% and 0.1 as 0.1%, with no conversion.
 */
export function GeneratedSettings({ page, manifest: { model } }: Pick<PanelProps, 'page' | 'manifest'>) {
  return (
    <section className="card">
      <span className="badge">{`由 ${model.name} 参数自动生成`}</span>
      <h2>{page.title}</h2>
      <p>当前页面读取已发布的 Model Spec。正式环境中的修改需要创建新版本并经过审批。</p>
      <div className="records">
        {Object.entries(model.config).map(([key, value]) => (
          <div key={key} className="record">
            <span>{labelConfig(key)}</span>
            <strong>{`${value}${key.toLowerCase().includes('rate') ? '%' : ''}`}</strong>
          </div>
        ))}
      </div>
      <Button tone="primary">创建新方案版本</Button>
    </section>
  );
}
