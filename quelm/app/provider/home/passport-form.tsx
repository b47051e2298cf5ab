/*
 * Renders the capability passport form and the tabs that choose its integration mode. Both read
 * the passport from the shared desk object and write back through it, so the tabs can sit outside
 * the form and still decide what it submits. Saving is handed to desk.saveProviderApplication. The
 * mode texts are kept in one table, which feeds the tabs and the summary above the submit button
 * alike.
 */
import { Facts, SectionHeading } from '../../../kit/blocks.tsx';
import { classes } from '../../../kit/classes.ts';
import { optionsOf, SelectField, TextAreaField, TextField, ToggleGroup } from '../../../kit/fields.tsx';
import { Form, SubmitButton } from '../../../kit/form.tsx';
import { ErrorLine } from '../../../kit/messages.tsx';
import { type IntegrationMode, integrationModeLabels, mobileWallets } from '../../../lib/applications.ts';
import type { PassportDesk } from './use-passport.ts';

/**
 * Fixes the order of the tabs. A mode added to the type but not listed here gets no tab, and the
 * array type does not report the gap.
 */
const modeOrder: IntegrationMode[] = ['listing', 'connect', 'route'];

/**
 * Needs an entry for each IntegrationMode, because the tabs and the summary look their mode up
 * without a fallback.
 */
const integrationModes = {
  listing: { time: '2—3天', needs: '产品资料、费率、推广链接', yields: '进入场景推荐与渠道归因' },
  connect: { time: '1—3周', needs: '测试账号、卡状态与交易接口', yields: '统一卡片、余额与交易体验' },
  route: { time: '4—8周', needs: '询价、授权、撤销与退款接口', yields: '进入AI实时支付路由' },
};

/**
 * The keys are the values stored in passport.scenario. The empty passport in use-passport.ts
 * starts with 'travel', so that key has to remain among them.
 */
const scenarioOptions = optionsOf({ travel: '旅行与酒店', subscription: 'AI与数字订阅', shopping: '跨境电商' });

/**
 * Clicks go through chooseMode and not edit, because a change of mode also drops the saved
 * application and the adapter result, which belonged to the earlier mode.
 */
export function ModeTabs({ desk }: { desk: PassportDesk }) {
  return (
    <div className="workbench-tabs segmented">
      {modeOrder.map((mode) => (
        <button
          key={mode}
          type="button"
          className={classes(mode === desk.passport.integrationMode && 'active')}
          onClick={() => desk.chooseMode(mode)}
        >
          <small>{integrationModes[mode].time}</small>
          <strong>{integrationModeLabels[mode]}</strong>
        </button>
      ))}
    </div>
  );
}

/**
 * For 'listing' the first row reads as the mode's label followed by 2—3天, the same duration that
 * its tab shows.
 */
function ModeSummary({ mode }: { mode: IntegrationMode }) {
  const { time, needs, yields } = integrationModes[mode];
  return (
    <div className="mode-summary well">
      <Facts
        className="lines"
        items={[
          ['当前接入方式', `${integrationModeLabels[mode]} · ${time}`],
          ['需要提供', needs],
          ['完成后获得', yields],
        ]}
      />
    </div>
  );
}

/**
 * Each field passes edit a change with its single key, and edit merges it into the passport. The
 * text fields are marked required and most carry length limits, while wallets may stay empty. The
 * toggle group reports the whole new selection, which replaces the stored array.
 */
function PassportFields({ desk: { passport, edit } }: { desk: PassportDesk }) {
  return (
    <>
      <TextField
        label="卡产品名称"
        placeholder="例如 Globe Card"
        required
        minLength={2}
        maxLength={80}
        value={passport.brand}
        onValue={(brand) => edit({ brand })}
      />
      <TextField
        label="商务联系邮箱"
        type="email"
        placeholder="partner@example.com"
        required
        value={passport.contactEmail}
        onValue={(contactEmail) => edit({ contactEmail })}
      />
      <div className="pair">
        <TextField
          label="最优势市场"
          placeholder="例如 日本、新加坡"
          required
          minLength={2}
          maxLength={80}
          value={passport.market}
          onValue={(market) => edit({ market })}
        />
        <SelectField
          label="最优势场景"
          options={scenarioOptions}
          value={passport.scenario}
          onValue={(scenario) => edit({ scenario })}
        />
      </div>
      <TextAreaField
        label="一句话核心优势"
        placeholder="例如：日本酒店支付成功率高，退款平均4天到账"
        required
        minLength={10}
        maxLength={240}
        value={passport.advantage}
        onValue={(advantage) => edit({ advantage })}
      />
      <ToggleGroup
        label="移动钱包能力"
        options={optionsOf(mobileWallets)}
        chosen={passport.wallets}
        onChosen={(wallets) => edit({ wallets })}
        caption={(mark, wallet) => (
          <>
            <i>{mark}</i>
            {wallet}
          </>
        )}
      />
    </>
  );
}

export function PassportForm({ desk }: { desk: PassportDesk }) {
  // These actions are shared with the adapter check, so the form is also disabled while a check
  // runs, and the error line is not reserved for saving.
  const { busy, error } = desk.actions;
  // Depends on whether an application was saved since the last change of mode. Editing a text
  // field does not clear desk.saved, so the resubmit wording stays after such an edit.
  const saveLabel = desk.saved ? '重新提交能力护照' : '保存并生成申请编号';
  return (
    <Form className="capability-form card" disabled={Boolean(busy)} onSend={desk.saveProviderApplication}>
      <SectionHeading
        eyebrow="01 · PRODUCT PASSPORT"
        title="建立可保存的能力护照"
        text="只填写最有把握的优势。保存后会获得唯一申请编号。"
      />
      <PassportFields desk={desk} />
      <ModeSummary mode={desk.passport.integrationMode} />
      <ErrorLine className="form-error" text={error} />
      <SubmitButton className="generate-profile" mark="→">
        {busy === 'saving' ? '正在保存能力护照…' : saveLabel}
      </SubmitButton>
    </Form>
  );
}
