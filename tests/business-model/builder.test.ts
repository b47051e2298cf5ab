/*
 * Covers the builder, from copying a template over configuring it to the compiled back office. The
 * first tests follow the sound path and the analysis of a written requirement. The later ones
 * refuse, hold or spoil answers of the server and check that the form, the open dialog or another
 * project is left as it was. Held answers are let go only after the user has moved on, which makes
 * the order of the steps the point of those tests.
 */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import {
  API_ROOT,
  clickInTurn,
  DEMO,
  lastBody,
  openBuilder,
  openPage,
  openProjectBuilder,
  openWorkbench,
  refusal,
  switchUser,
} from './steps.ts';

/**
 * Reads the specification as the screen shows it, so it includes entries that have not been saved.
 */
const modelSpec = (app: AppDriver) => JSON.parse(app.text('.model-spec'));

test('a template is copied, configured, customised and compiled into a back office', async () => {
  const app = await openWorkbench();
  await app.click('复制模型并创建');
  await app.click({ text: '二叉网络市场模型', within: '.dialog' });
  await app.click('继续配置');
  // Three characters as typed but one without the spaces, so the button shows that the trimmed
  // length is what counts.
  await app.fill('项目名称', ' 新 ');
  expect(app.isDisabled('复制并创建')).toBe(true);
  await app.fill('项目名称', ' 华南网络 ');
  await app.click('复制并创建');
  // The trimming serves the check alone: the name is sent with its spaces.
  expect(lastBody(app, `POST ${API_ROOT}/projects`)).toEqual({
    tenantId: 'tenant_demo',
    name: ' 华南网络 ',
    description: '',
    modelType: 'binary_network',
  });
  expect(app.text('h1')).toBe('配置二叉网络参数');

  await app.fill('参数名称', 'VIP 激活业绩');
  await app.fill('参数 key', ' vipPv ');
  await app.fill('默认值', '300');
  await app.click('添加参数');
  expect(modelSpec(app).vipPv).toBe(300);

  await app.fill('规则名称', '退款保护');
  await app.fill('执行阶段', 'clawback');
  // This effect takes no value, so the field disappears and the rule is sent with `value: true`.
  await app.fill('规则效果', 'require');
  expect(app.text()).not.toContain('效果值');
  await app.click('添加规则');
  // The maximum, the priority and the condition were not typed here; they are what a new entry
  // starts with.
  expect(lastBody(app, '/customizations')).toMatchObject({
    customFields: [{ key: 'vipPv', type: 'number', max: 100_000_000 }],
    customRules: [
      {
        priority: 100,
        conditions: [{ metric: 'refundRatioBps', operator: 'gte', value: 1000 }],
        effects: [{ type: 'require', target: 'clawback', value: true }],
      },
    ],
  });
  expect(app.text()).toContain('clawback · refundRatioBps · require → clawback');

  // Switching the feature off hides this field but keeps its value, which must still appear as
  // 12.5% on the compiled page.
  await app.fill('匹配奖励比例', '12.5');
  await app.click('左右区碰对功能: 已加入');
  expect(app.text()).not.toContain('匹配奖励比例');
  await app.click('保存并生成预览');
  await openPage(app, '模型参数');
  expect(app.texts('.record')).toEqual(expect.arrayContaining(['对碰比例12.5%', 'pairingEnabledfalse', 'vipPv300']));

  await app.click('‹ 项目列表');
  expect(app.texts('.project-card')[0]).toMatch(/^已生成华南网络尚未填写项目说明。二叉网络 · v1\.0\.0更新于 3月11日$/);
  await app.fill('搜索项目', '返利');
  expect(app.texts('.project-card h3')).toEqual([DEMO.channel]);
});

test('an analysed requirement reaches the form only when it is applied, and the project only when saved', async () => {
  const app = await openBuilder();
  // Twelve characters as typed but nine without the outer spaces, one short of the minimum of ten.
  await app.fill({ css: 'textarea' }, '  设置 10 个等级 ');
  await app.click('生成 AI 配置草案');
  expect(app.text('.form-error')).toContain('请至少填写 10 个字');

  await app.fill({ css: 'textarea' }, '设置 10 个等级，个人零售比例 22%，关闭压缩');
  await app.click('生成 AI 配置草案');
  expect(app.text('.ai-result')).toContain('已识别 3 项设置本地结构化分析 · 修订版 2');
  // The analysis has found 10 ranks, but the form keeps its 5 until the draft is applied.
  expect(modelSpec(app).rankCount).toBe(5);
  await app.click('应用到当前配置');
  expect(modelSpec(app)).toMatchObject({ rankCount: 10, personalRetailRate: 22, compression: false });
  // Applying changes the form alone; nothing has been saved.
  expect(app.network.requests('PUT')).toEqual([]);
});

test('each analysis shows exactly its own rows, repeats included', async () => {
  const app = await openBuilder();
  await app.fill({ css: 'textarea' }, '设置 10 个等级，不对，设置 12 个等级');
  // Entries are repeated inside an answer and carried over into the next, and the lengths differ.
  // Rows that were told apart by their text alone could go missing or be left over from the answer
  // before.
  for (const texts of [['甲', '甲', '乙'], ['丙'], ['丁', '丙', '丙']]) {
    const matches = texts.map((text) => ({ key: text, label: text, value: 1 }));
    app.network.intercept('/ai-design', () => Response.json({ data: { matches, warnings: texts } }));
    await clickInTurn(app, '生成 AI 配置草案');
    expect([app.texts('.ai-match span'), app.texts('.ai-result .warning')]).toEqual([texts, texts]);
  }
});

test('refusals show the message of the server and keep the screen', async () => {
  const app = await openBuilder();
  // The form takes the 0 and shows it in the specification; the range is checked only on saving,
  // and the refused value stays for correction.
  await app.fill('客户保护期', '0');
  await app.click('保存并生成预览');
  expect(app.text('.form-error')).toBe('客户保护期必须在 1 至 730 之间');
  expect(modelSpec(app).customerProtectionDays).toBe(0);

  await app.fill('参数名称', '重复');
  await app.fill('参数 key', 'a-b');
  await app.click('添加参数');
  expect(app.text('.form-error')).toContain('key 必须以小写字母开头');
  // Well formed this time, but already in use, which is a different refusal from that of `a-b`.
  await app.fill('参数 key', 'rankCount');
  await app.click('添加参数');
  expect(app.text('.form-error')).toBe('参数 key rankCount 已存在');
  expect(app.field('参数 key').value).toBe('');

  // The value must be valid again, because the configuration is saved before it is compiled and
  // `/compile` would otherwise not be reached.
  await app.fill('客户保护期', '30');
  app.network.intercept('/compile', () => refusal('编译器繁忙'));
  await app.click('保存并生成预览');
  expect(app.text('.form-error')).toBe('编译器繁忙');

  // This member may not manage projects. The refusal has to leave the dialog open with the name
  // still in it.
  await switchUser(app, 'user-he');
  await app.click('复制模型并创建');
  await app.click('继续配置');
  await app.fill('项目名称', '越权项目');
  await app.click('复制并创建');
  expect(app.text('.form-error')).toBe('当前成员缺少权限 project.manage');
  expect(app.field('项目名称').value).toBe('越权项目');
});

/**
 * Each entry names the request to hold back and the clicks that send it. The first two share a
 * button, since one press saves the configuration and then compiles it.
 */
const LATE_ANSWERS: { path: string; ask: (app: AppDriver) => Promise<void> }[] = [
  { path: '/config', ask: (app) => app.click('保存并生成预览') },
  { path: '/compile', ask: (app) => app.click('保存并生成预览') },
  {
    path: '/customizations',
    ask: (app) => app.fillAll({ 参数名称: 'VIP', '参数 key': 'vipPv' }).then(() => app.click('添加参数')),
  },
  {
    path: '/projects',
    async ask(app) {
      await app.click('‹ 项目列表');
      await app.click('复制模型并创建');
      await app.click('继续配置');
      await app.fill('项目名称', '华南网络');
      await app.click('复制并创建');
      // Closes the dialog while its request is still waiting, so the late answer finds the user
      // elsewhere.
      await app.click('关闭');
    },
  },
];

test('what a refused save has not stored outlasts the saving of a rule', async () => {
  const app = await openBuilder();
  await app.fill('客户保护期', '30');
  // Matches the saving of the configuration but not that of a rule, so the rule is stored while
  // the 30 is not. A form refilled from the stored project would lose the 30.
  app.network.intercept(/^PUT .*config/, () => refusal('服务繁忙'));
  await app.click('保存并生成预览');
  await app.fill('规则名称', '退款保护');
  await app.click('添加规则');
  expect(modelSpec(app).customerProtectionDays).toBe(30);
});

test.each(LATE_ANSWERS)('a late answer of $path leaves another project alone', async ({ path, ask }) => {
  const app = await openBuilder();
  const release = app.network.hold(new RegExp(`^(POST|PUT) .*${path}$`));
  await ask(app);
  // Creation has already led to the list; the other entries are still in the builder and have to
  // leave it first.
  if (app.has('.builder-layout')) await app.click('‹ 项目列表');
  await openProjectBuilder(app, DEMO.health);
  // Typed before the answer is let go, so a redraw or a reset by that answer would show in the
  // comparison.
  await app.fill('参数名称', '会员激活业绩');
  const shown = app.text();
  release();
  await app.settle();
  expect([app.text(), app.field('参数名称').value]).toEqual([shown, '会员激活业绩']);
});

test('a late answer opens its project from the list, but takes no other dialog away', async () => {
  const app = await openBuilder();
  const answerSave = app.network.hold('/compile');
  await app.click('保存并生成预览');
  await app.click('‹ 项目列表');
  answerSave();
  await app.settle();
  // The user had only gone back to the list and begun nothing new there, so the late answer may
  // still open the compiled project.
  expect(app.text('.runtime-brand strong')).toBe(DEMO.experience);
  await app.click('‹ 项目列表');

  async function nameProject(name: string): Promise<void> {
    await app.click('复制模型并创建');
    await app.click('继续配置');
    await app.fill('项目名称', name);
  }
  const answerCreation = app.network.hold(/^POST .*\/projects$/);
  await nameProject('华南网络');
  await app.click('复制并创建');
  await app.click('关闭');
  // A second dialog is now open while the first creation is still waiting for its answer.
  await nameProject('华北网络');
  answerCreation();
  await app.settle();
  // The created project joins the top of the list, but the dialog and the name typed into it stay.
  expect([app.texts('.project-card h3')[0], app.field('项目名称').value]).toEqual(['华南网络', '华北网络']);
});

test('a late save leaves the dialog of a new project alone, so that its answer opens that project', async () => {
  const app = await openBuilder();
  const answerSave = app.network.hold('/compile');
  await app.click('保存并生成预览');
  await app.click('‹ 项目列表');
  await app.click('复制模型并创建');
  await app.click('继续配置');
  await app.fill('项目名称', '华南网络');
  // The save is answered while the dialog is open and must neither close it nor count as its
  // answer.
  answerSave();
  await app.settle();
  await app.click('复制并创建');
  // The heading belongs to the builder, so it was the creation that led on and not the earlier
  // save, which would have shown a back office.
  expect(app.text('h1')).toBe('配置体验零售参数');
});

test('no answer of the server blanks the screen', async () => {
  const app = await openWorkbench();
  const headers = { 'X-IXU-User': 'user-lin' };
  // Takes a real record from the platform, so that each copy below is wrong only where the test
  // spoils it.
  const listed = await app.platform.fetch(
    new Request(`http://x${API_ROOT}/projects?tenantId=tenant_demo`, { headers }),
  );
  const [sound] = (await listed.json()).data;
  const data = [
    { ...sound, id: 'a', name: '未知类型', modelType: 'matrix', status: 'archived', manifest: undefined },
    { ...sound, id: 'b', name: '没有页面', manifest: { ...sound.manifest, modules: [] } },
    { ...sound, id: 'c', name: '残缺记录', manifest: undefined, templateSnapshot: null },
  ];
  // The question mark limits this to the reading of the list; addresses below a single project are
  // still answered normally.
  app.network.intercept('/projects?', () => Response.json({ data }));
  await switchUser(app, 'user-lin');

  await app.click('未知类型');
  expect(app.text('h1')).toBe('配置matrix参数');
  // A successful answer without `data` must be reported as malformed and not be taken for a saved
  // project.
  app.network.intercept('/config', () => Response.json({}));
  await app.click('保存并生成预览');
  expect(app.text('.form-error')).toContain('数据格式不正确');
  await app.click('‹ 项目列表');
  await app.click('没有页面');
  expect(app.text('.empty-state')).toContain('没有任何页面');
  await app.click('‹ 项目列表');

  // Allowed only from here on: the first two records must be shown without an error, while the
  // third cannot be drawn.
  app.allowsErrors = true;
  await app.click('残缺记录');
  await app.click('返回项目列表');
  expect(app.texts('.project-card')).toHaveLength(3);
});
