// All that a host uses of drvlink, the link to printers and to the services for them.
#pragma once

#include "communications/commdll/discovery/devicediscovery.h"
#include "communications/commdll/http/khttp.h"
#include "communications/commdll/ipaddress.h"
#include "communications/commdll/kelvomap.h"
#include "communications/commdll/lasterror.h"
#include "communications/commdll/networkinterfaces.h"
#include "communications/commdll/services/cloudprint.h"
#include "communications/commdll/services/faxaddressbook.h"
#include "communications/commdll/snmp/v3lock.h"
#include "communications/commdll/snmp/walk.h"
#include "communications/commdll/socket.h"
#include "communications/commdll/usb/usbdiscovery.h"
#include "communications/commdll/usb/usbprint.h"
#include "communications/commdll/usb/usbstatus.h"
