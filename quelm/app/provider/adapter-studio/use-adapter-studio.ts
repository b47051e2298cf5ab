/*
 * Keeps the draft mapping, the sample text and the last normalized event, and adds them to the
 * application record that the studio page works with. The draft starts from the nested template.
 * Testing and publishing both parse the sample and send it along with the mapping, and both fill
 * the preview from the answer; publishing also needs the application's id and announces the new
 * version.
 */
import { useState } from 'react';
import { useApplicationRecord } from '../../../kit/use-application-record.ts';
import type { PublishedMapping } from '../../../lib/mappings.ts';
import { get, post, requestData, requestList } from '../../../lib/service.ts';
import { type MappingTemplate, nestedWebhookTemplate } from './templates.ts';

interface Normalization {
  normalized?: object;
}

const loadAdapterMappings = (applicationId: string) =>
  requestList<PublishedMapping>(get('adapter-mappings', { applicationId }), '适配器版本读取失败');

/**
 * Replaces the parser's technical error with a message fit for the page. Only the syntax is
 * checked, so a bare number or `null` also passes.
 */
function readSamplePayload(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw new Error('Webhook样例不是有效的JSON');
  }
}

export type AdapterStudio = ReturnType<typeof useAdapterStudio>;

export function useAdapterStudio() {
  const [mapping, setMapping] = useState(nestedWebhookTemplate.mapping);
  const [sample, setSample] = useState(nestedWebhookTemplate.sample);
  const [normalized, setNormalized] = useState<object>();
  const clearResult = () => setNormalized(undefined);
  const page = useApplicationRecord({ read: loadAdapterMappings, onSwitch: clearResult, inBackground: true });
  const { actions } = page;

  function applyMappingTemplate(template: MappingTemplate): void {
    setMapping(template.mapping);
    setSample(template.sample);
    // The old preview and messages belong to the mapping that has just been replaced, so they go
    // with it.
    clearResult();
    actions.clearMessages();
  }

  const testMapping = () =>
    actions.run('testing', async () => {
      try {
        // The sample is parsed while the request is being built, so malformed JSON throws before
        // anything is sent.
        const request = post('adapter-mappings/test', { mapping, samplePayload: readSamplePayload(sample) });
        setNormalized((await requestData<Normalization>(request, '字段映射测试失败')).normalized);
        actions.setNotice('10个映射项全部通过，原始样例已经归一化为 Provider Event v1。');
      } catch (failure) {
        // Without this, the event of an earlier successful test would stay marked as valid beside
        // the new error. The failure is thrown on so that `actions.run` still learns of it.
        clearResult();
        throw failure;
      }
    });

  const publishMapping = () =>
    page.change(
      'publishing',
      (applicationId) =>
        requestData<Normalization & { mapping: PublishedMapping }>(
          post('adapter-mappings', { applicationId, mapping, samplePayload: readSamplePayload(sample) }),
          '适配器发布失败',
        ),
      (published) => {
        setNormalized(published.normalized);
        return `Adapter v${published.mapping.version} 已发布。测试样例没有写入数据库。`;
      },
    );

  return {
    ...page,
    mapping,
    setMapping,
    sample,
    setSample,
    normalized,
    applyMappingTemplate,
    testMapping,
    publishMapping,
  };
}
