export type PlatformRole = 'platform_owner' | 'catalog_editor' | 'support' | 'analyst';

/** Who is looking at a page of the platform console. */
export interface OperatorIdentity {
  displayName: string;
  email: string;
  role: PlatformRole;
}

export const platformRoleLabels: Record<PlatformRole, string> = {
  platform_owner: '平台负责人',
  catalog_editor: '目录运营',
  support: '技术支持',
  analyst: '只读分析',
};

/** Only hides and disables controls: the card service enforces the rule. */
export const mayDecide = (operator: OperatorIdentity | undefined) =>
  operator?.role === 'platform_owner' || operator?.role === 'catalog_editor';
