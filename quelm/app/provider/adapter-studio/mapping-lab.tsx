/*
 * Shows the sample webhook as editable text next to the event that the mapping made of it. The
 * text goes straight into the studio's state and isn't parsed here, so half-typed JSON is allowed
 * while editing. The output side depends on `normalized` alone: a result gives the "VALID" chip
 * and the formatted event, and without one the card asks for a test run.
 */
import { EmptyState, SectionHeading } from '../../../kit/blocks.tsx';
import { classes } from '../../../kit/classes.ts';
import { indentedJson } from '../../../lib/format.ts';
import type { AdapterStudio } from './use-adapter-studio.ts';

export function MappingLab({ studio: { sample, setSample, normalized } }: { studio: AdapterStudio }) {
  return (
    <div className="mapping-lab columns">
      <section className="raw-sample card">
        <SectionHeading eyebrow="03 · SYNTHETIC INPUT" title="脱敏Webhook样例">
          <span className="chip plain">不保存样例</span>
        </SectionHeading>
        <textarea
          aria-label="Webhook JSON样例"
          spellCheck={false}
          rows={12}
          value={sample}
          onChange={(event) => setSample(event.target.value)}
        />
      </section>
      <section className="normalized-preview card">
        <SectionHeading eyebrow="04 · NORMALIZED OUTPUT" title="统一事件预览">
          <span className={classes('chip', normalized ? 'passed good' : 'plain')}>
            {normalized ? 'VALID' : 'WAITING'}
          </span>
        </SectionHeading>
        {normalized ? (
          <pre>{indentedJson(normalized)}</pre>
        ) : (
          <EmptyState mark="→" title="运行映射测试" text="通过后会显示标准事件，不会发送真实Webhook。" />
        )}
      </section>
    </div>
  );
}
