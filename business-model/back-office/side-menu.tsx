/*
 * Draws the sidebar of the tenant back office: a brand block, a group of page buttons per manifest
 * module, and a button that folds the menu. The parent owns the choice of page: a click hands the
 * whole page object to `onChoose`, and the highlight moves when a new `activePageId` comes back.
 * The folded state is kept here, so it is lost when the component unmounts.
 */
import {
  Activity,
  Box,
  Database,
  FileClock,
  GitBranch,
  Layers3,
  LayoutDashboard,
  Network,
  PanelLeftClose,
  Settings,
  ShieldCheck,
  SlidersHorizontal,
  Sun,
  Users,
  WalletCards,
} from 'lucide-react';
import { useState } from 'react';
import type { ManifestModule, ManifestPage } from '../domain/project.ts';
import { entryOf } from '../domain/tables.ts';
import { initialOf } from '../kit/format.ts';
import { untranslated } from '../kit/untranslated.ts';

/**
 * A manifest names its icon as text, and a name resolves to its own icon only if it is listed
 * here. A new icon therefore needs an import and an entry. `PanelLeftClose` stays out because it
 * serves the fold button.
 */
const moduleIcons = {
  Activity,
  Box,
  Database,
  FileClock,
  GitBranch,
  Layers3,
  LayoutDashboard,
  Network,
  Settings,
  ShieldCheck,
  SlidersHorizontal,
  Sun,
  Users,
  WalletCards,
};

interface Props {
  name: string;
  modules: ManifestModule[];
  activePageId?: string;
  onChoose: (page: ManifestPage) => void;
}

export function SideMenu({ name, modules, activePageId, onChoose }: Props) {
  const [collapsed, setCollapsed] = useState(false);
  return (
    <aside className={collapsed ? 'runtime-sidebar collapsed' : 'runtime-sidebar'}>
      <div className="runtime-brand">
        <span className="avatar">{initialOf(name)}</span>
        {!collapsed && (
          <div>
            <strong {...untranslated}>{name}</strong>
            <small>租户管理后台</small>
          </div>
        )}
      </div>
      <nav className="runtime-menu">
        {modules.map((module) => {
          // Without the fallback, a name missing from the table would leave `Icon` undefined, and
          // React throws when it renders an undefined component type.
          const Icon = entryOf(moduleIcons, module.icon) ?? Box;
          return (
            <div key={module.id} className="menu-group">
              {!collapsed && <small>{module.label}</small>}
              {module.pages.map((page) => (
                <button
                  key={page.id}
                  type="button"
                  className={page.id === activePageId ? 'active' : undefined}
                  title={page.title}
                  onClick={() => onChoose(page)}
                >
                  <Icon size={16} />
                  <span>{page.title}</span>
                </button>
              ))}
            </div>
          );
        })}
      </nav>
      <button type="button" className="collapse-button" onClick={() => setCollapsed(!collapsed)}>
        <PanelLeftClose size={16} />
        <span>收起菜单</span>
      </button>
    </aside>
  );
}
