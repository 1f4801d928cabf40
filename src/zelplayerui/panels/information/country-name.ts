import { alpha3CodeToCountry } from '@/brisol'
import { capitalize } from '../../i18n'

/** Territories that make films but are not in `brisol`, which only knows the states of the United Nations. */
const territories = `
  ABW=AW AIA=AI ALA=AX ASM=AS ATA=AQ ATF=TF BES=BQ BLM=BL BMU=BM BVT=BV CCK=CC COK=CK CUW=CW CXR=CX CYM=KY
  ESH=EH FLK=FK FRO=FO GGY=GG GIB=GI GLP=GP GRL=GL GUF=GF GUM=GU HKG=HK HMD=HM IMN=IM IOT=IO JEY=JE MAC=MO
  MAF=MF MNP=MP MSR=MS MTQ=MQ MYT=YT NCL=NC NFK=NF NIU=NU PCN=PN PRI=PR PSE=PS PYF=PF REU=RE SGS=GS SHN=SH
  SJM=SJ SPM=PM SXM=SX TCA=TC TKL=TK TWN=TW UMI=UM VAT=VA VGB=VG VIR=VI WLF=WF
`
const regions = new Map(
  Array.from(territories.matchAll(/(\w+)=(\w+)/g), ([, alpha3, alpha2]) => [alpha3!, alpha2!]),
)
const french = new Intl.DisplayNames('fr', { type: 'region', style: 'short' })

/** The French name of a country, given by three letters; a code that is not known stays as it is. */
export function countryName(code: string): string {
  const region = regions.get(code.toUpperCase())
  const name = region ? french.of(region) : alpha3CodeToCountry(code)
  return name && name !== code ? capitalize(name) : code
}
