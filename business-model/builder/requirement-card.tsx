/*
 * Takes a requirement in free text, has the builder analyse it, and lists the settings that were
 * recognised together with their evidence and any warnings. The text lives in this card, while the
 * resulting design lives in the builder. Applying the design merges its suggestions into the local
 * configuration; they reach the server when the user saves.
 */
import { CircleAlert, Sparkles } from 'lucide-react';
import { useState } from 'react';
import { builderText } from '../domain/builder-locale.ts';
import type { AiDesign } from '../domain/project.ts';
import { Button } from '../kit/controls.tsx';
import { Card } from '../kit/layout.tsx';
import type { Builder } from './use-builder.ts';

/**
 * Any other analyzer value is labelled as the local analysis.
 */
const AI_ANALYZER = 'openai_responses_v1';

/** Turns a requirement in free text into a draft, which reaches the form only when the user applies it. */
export function RequirementCard({ builder }: { builder: Builder }) {
  // The text stays after an analysis, so it can be refined and sent again. The counter and
  // `maxLength` both count UTF-16 units and so agree: an emoji adds 2 to each.
  const [requirement, setRequirement] = useState('');
  const { aiDesign, aiAnalyzing, applyAiDesign } = builder;

  return (
    <Card
      title={builderText('AI 特殊需求')}
      caption={builderText('用自然语言补充层级、比例、压缩、结转和结算要求，先生成可审查草案。')}
    >
      <textarea
        rows={4}
        maxLength={5000}
        value={requirement}
        placeholder={builderText('例如：设置 10 个等级，个人零售比例 22%，管理代数 7 代，开启压缩；退款必须冲回。')}
        onChange={(event) => setRequirement(event.target.value)}
      />
      <small>{requirement.length + builderText('/5000 · AI 不会未经确认直接修改参数')}</small>
      <Button disabled={aiAnalyzing} onClick={() => builder.analyzeRequirement(requirement)}>
        <Sparkles size={16} />
        {builderText(aiAnalyzing ? '正在分析…' : '生成 AI 配置草案')}
      </Button>
      {aiDesign && <DesignResult design={aiDesign} onApply={applyAiDesign} />}
    </Card>
  );
}

function DesignResult({ design, onApply }: { design: AiDesign; onApply: () => void }) {
  // The defaults cover lists that are absent from the design. With no matches the apply button is
  // left out, though warnings are still listed.
  const { matches = [], warnings = [], projectRevision } = design;
  const analyzer = builderText(design.analyzer === AI_ANALYZER ? 'AI 结构化分析' : '本地结构化分析');
  // Values go through `String` because React renders nothing for a bare true or false, which would
  // leave a recognised switch looking empty.
  return (
    <div className="ai-result">
      <strong>{`${builderText('已识别')} ${matches.length} ${builderText('项设置')}`}</strong>
      <small>{`${analyzer} ${builderText('· 修订版')} ${projectRevision}`}</small>
      {matches.map((match, place) => (
        <div key={place} className="ai-match">
          <span>{match.label}</span>
          <strong>{String(match.value)}</strong>
          <small>{match.evidence}</small>
        </div>
      ))}
      {warnings.map((warning, place) => (
        <p key={place} className="warning">
          <CircleAlert size={14} />
          {warning}
        </p>
      ))}
      {matches.length > 0 && (
        <Button tone="primary" onClick={onApply}>
          {builderText('应用到当前配置')}
        </Button>
      )}
    </div>
  );
}
