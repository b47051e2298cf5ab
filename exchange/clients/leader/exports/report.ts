/*
 * Puts together the operating report as one HTML page and offers it for download. operatingReport
 * wraps the sections in a page with its own styles, header and footer; exportOperatingReport turns
 * that into a file and passes it to handOver.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { fileDate } from '../../shared/download.ts';
import { formatDateTime } from '../format.ts';
import { workspace } from '../state.ts';
import type { Workspace } from '../workspace.ts';
import { handOver } from './hand-over.ts';
import { REPORT_SECTIONS } from './report-sections.ts';

/**
 * The .summary rules match the markup of summaryBlock in the sections file, so the class name must
 * be changed in both places.
 */
const STYLE = html`<style>
  body { max-width: 1000px; margin: 40px auto; padding: 0 16px; color: #1f2a30; font: 14px/1.6 system-ui, sans-serif; }
  header { padding: 24px 28px; background: #1c262b; color: #fff; }
  header h1, header p { margin: 0; }
  h2 { margin-top: 30px; font-size: 18px; }
  .summary { display: grid; grid-template-columns: repeat(3, 1fr); gap: 12px; }
  .summary div { padding: 14px; border: 1px solid #ddd; }
  .summary small, .summary strong { display: block; }
  .summary strong { font-size: 20px; }
  table { width: 100%; border-collapse: collapse; }
  th, td { min-width: 3em; padding: 8px; border: 1px solid #ddd; text-align: left; }
  th { background: #f3f1ed; }
  small, footer { color: #777; font-size: 12px; }
  footer { margin-top: 30px; }
</style>`;

const FOOTER =
  '本报告由团队经营中心按当前团队长可见范围生成；月末预测按当前自然月节奏线性外推，资金观察不提供余额修改能力，' +
  '成员跟进、公告回执及风险处置记录按权限范围汇总，' +
  '经营指标和分账结果仅用于经营测算，不会改写资金余额或正式结算；其余数据仅供内部经营分析使用。';

/**
 * The time in the header is the workspace's generated_at, so it tells how old the data is, not
 * when the file was saved.
 */
function operatingReport(data: Workspace): Markup {
  return html`<!doctype html>
<html lang="zh-CN">
<head><meta charset="UTF-8"><title>团队经营报告</title>${STYLE}</head>
<body>
<header>
  <h1>${data.me.member_name} · 团队经营报告</h1>
  <p>数据范围：完整递归网体\u3000生成时间：${formatDateTime(data.generated_at)}</p>
</header>
${REPORT_SECTIONS.map((section) => section(data))}
<footer>${FOOTER}</footer>
</body>
</html>`;
}

/** One self-contained file of the whole scope, whatever period or filters are chosen on screen. */
export function exportOperatingReport(): void {
  // String turns the finished markup into text, which is what the Blob stores. The charset matches
  // the meta tag in the page.
  const file = new Blob([String(operatingReport(workspace()))], { type: 'text/html;charset=utf-8' });
  handOver(`团队经营报告-${fileDate()}.html`, file, '经营报告已生成');
}
