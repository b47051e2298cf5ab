/*
 * Renders the form with which a provider files one piece of public evidence for the selected
 * product. The draft lives in the room object passed in: fields show room.form and report changes
 * through room.edit. Sending goes to room.submitEvidence, and the form is disabled until formReady
 * holds and while the room is loading or running an action.
 */
import { SectionHeading } from '../../../kit/blocks.tsx';
import { classes } from '../../../kit/classes.ts';
import { TextAreaField, TextField } from '../../../kit/fields.tsx';
import { Form, SubmitButton } from '../../../kit/form.tsx';
import { evidenceTypeOrder } from '../../../lib/evidence.ts';
import { evidenceTypeDetails, evidenceTypeLabels } from './labels.ts';
import type { EvidenceRoom } from './use-evidence-room.ts';

/**
 * Works as a single choice. A click writes just evidenceType into the draft, so a title, statement
 * or address already typed survives a change of type.
 */
function TypeChoice({ room: { form, edit } }: { room: EvidenceRoom }) {
  return (
    <fieldset className="field">
      <legend className="field-label">证据类型</legend>
      {evidenceTypeOrder.map((evidenceType) => {
        const chosen = evidenceType === form.evidenceType;
        return (
          <button
            key={evidenceType}
            type="button"
            className={classes('choice record-header', chosen && 'active')}
            onClick={() => edit({ evidenceType })}
          >
            <i className="mark">{chosen ? '✓' : '+'}</i>
            <div>
              <strong>{evidenceTypeLabels[evidenceType]}</strong>
              <small>{evidenceTypeDetails[evidenceType]}</small>
            </div>
          </button>
        );
      })}
    </fieldset>
  );
}

export function EvidenceContract({ room }: { room: EvidenceRoom }) {
  // The fields cap only the maximum lengths. The minimums and the https check sit in isComplete in
  // use-evidence-room.ts and arrive here through formReady.
  const { form, edit } = room;
  // The button text changes only for the 'saving' marker; a withdrawal uses the record's id as
  // marker, so it disables the form but leaves the text alone.
  return (
    <Form className="evidence-contract card" disabled={!room.formReady || room.working} onSend={room.submitEvidence}>
      <SectionHeading
        eyebrow="01 · PUBLIC EVIDENCE CONTRACT"
        title="一份证据，只支持一类事实。"
        text="填写公开地址和它能证明的具体内容。不要上传文件，也不要粘贴客户信息。"
      />
      <TypeChoice room={room} />
      <TextField
        label="证据标题"
        placeholder="例如：2026年公开费率表"
        maxLength={100}
        value={form.title}
        onValue={(title) => edit({ title })}
      />
      <TextAreaField
        label="这份证据支持什么事实"
        placeholder="例如：证明开卡费为0美元，汇率加价为0.25%，月消费限额为10,000美元。"
        maxLength={240}
        counted
        value={form.statement}
        onValue={(statement) => edit({ statement })}
      />
      <TextField
        label="公开 HTTPS 地址"
        type="url"
        placeholder="https://card.example.com/fees"
        maxLength={500}
        hint="用户与平台都必须能直接访问；可以包含查询参数，但不能包含登录凭证。"
        value={form.publicUrl}
        onValue={(publicUrl) => edit({ publicUrl })}
      />
      <SubmitButton mark="→">{room.actions.busy === 'saving' ? '正在提交…' : '提交平台核验'}</SubmitButton>
    </Form>
  );
}
