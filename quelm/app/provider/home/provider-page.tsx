/*
 * Puts together the provider's home page: existing workspaces, the passport form with its mode
 * tabs and readiness panel, and the result of an adapter check. The page calls usePassport once
 * and passes the desk down, so typing in the form moves the readiness panel at once. Control runs
 * from filling in, to saving, to checking, and each step reveals the next part of the page.
 */
import { Facts, Hero, SectionHeading } from '../../../kit/blocks.tsx';
import { type NavLink, WorkbenchFooter, WorkbenchNav } from '../../../kit/chrome.tsx';
import { ModeTabs, PassportForm } from './passport-form.tsx';
import { AdapterResult, ReadinessPanel } from './readiness.tsx';
import { usePassport } from './use-passport.ts';
import { Workspaces } from './workspaces.tsx';

const LINKS: NavLink[] = [
  ['组织', '/quelm/provider/organization'],
  ['产品', '/quelm/provider/catalog'],
  ['开发者', '/quelm/provider/developer'],
  ['需求', '/quelm/provider/demand'],
  ['平台', '/quelm/platform'],
];

/**
 * Plain explanatory content; it takes no data and looks the same whatever the state of the desk.
 */
function Foundation() {
  return (
    <section className="formal-foundation card inverse">
      <SectionHeading
        eyebrow="ONE CONTRACT · COMPLETE HANDOFF"
        title="从申请，到用户真正看见。"
        text="申请、组织、Adapter、沙盒、密钥、产品、公开证据、平台审核与用户交接共用同一条数据边界。没有达到证据门槛的产品，不会进入实时推荐。"
      />
      <Facts
        className="columns"
        items={[
          ['01 · CONNECT', '组织、映射、沙盒与密钥'],
          ['02 · PROVE', '真实产品事实与三类公开证据'],
          ['03 · PUBLISH', '平台独立审核并进入实时精选'],
        ]}
      />
    </section>
  );
}

export function ProviderPage() {
  const desk = usePassport();
  // The adapter result is rendered only while desk.adapterRun is set, so it disappears when the
  // mode changes or another save begins. Workspaces gets just the list and its loading flag, as it
  // changes nothing on the desk.
  return (
    <main className="provider-workbench">
      <WorkbenchNav caption="Provider Workspace" links={LINKS} />
      <Hero
        className="workbench-hero"
        eyebrow="PAMU LINK · PROVIDER OPERATING SYSTEM"
        title={['提交一次。', '清楚走到上线。']}
        text="产品资料会保存为能力护照。商务、产品、技术和运营团队在同一个申请编号下完成连接、证据、审核与上线。"
      />
      <Workspaces applications={desk.workspaces} loading={desk.loading} />
      <section className="workbench-shell stack">
        <ModeTabs desk={desk} />
        <div className="columns">
          <PassportForm desk={desk} />
          <ReadinessPanel desk={desk} />
        </div>
        {desk.adapterRun && <AdapterResult run={desk.adapterRun} />}
      </section>
      <Foundation />
      <WorkbenchFooter
        motto="一个工作空间，完成整条上线路径。"
        summary="组织边界 · 技术连接 · 产品证据 · 独立审核 · 实时分配"
      />
    </main>
  );
}
