import type { FileDocument, Professional } from '@/both/contract/core'
import { definePublications } from '../../connection/publications'
import { selectFields, OF_PROFESSIONALS } from '../../rights/readable'
import { settings } from '../../settings'
import { db } from '../../store/store'

const bySubdomain = (subdomain: string) => ({ 'personalData.subdomain': subdomain })
const images = (ids: (string | undefined)[]): { Images: readonly FileDocument[] } => ({
  Images: db.Images.find({ _id: { $in: ids.filter(id => id !== undefined) } }),
})
const logoOf = ({ personalData }: Professional) => personalData?.images?.logoId

export const publications = definePublications({
  exposedProfessionalBySubdomain: (_caller, subdomain) =>
    subdomain
      ? { Professionals: db.Professionals.find(bySubdomain(subdomain), OF_PROFESSIONALS.forAnyone) }
      : {},
  profLogoBySubdomain: (_caller, subdomain) =>
    subdomain
      ? images(
          db.Professionals.find(bySubdomain(subdomain), selectFields(['personalData.images'])).map(logoOf),
        )
      : {},
  defaultLogo: () => images([settings.logoDefaultId]),
  profLogo({ teamId }) {
    return teamId
      ? images(db.Professionals.find(teamId, selectFields(['personalData.images'])).map(logoOf))
      : {}
  },
})
