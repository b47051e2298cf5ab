import { api } from '../../api/api.ts';
import { untranslated } from '../../kit/untranslated.ts';

/** No form asks for the acting user: the server records whoever the request identifies. */
export function AuthenticatedActor({ note = '由请求会话绑定' }: { note?: string }) {
  return (
    <div className="actor">
      <span>认证操作人</span>
      <strong {...untranslated}>{api.activeUserId()}</strong>
      <small>{note}</small>
    </div>
  );
}
